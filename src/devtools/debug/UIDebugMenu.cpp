/*
 * Fills the developers' menu once and then polls its switches every frame. OnCreate makes a switch
 * and a box for each read-out and the widgets for the commands; FrameStep runs the commands first,
 * then shows or hides the boxes by what their read functions return. An empty text stands for
 * "nothing to show" throughout. The command widgets refer to the entries of DebugCommands without
 * copying them, so these must outlive the menu.
 */
#include "devtools/debug/UIDebugMenu.h"

#include "battle/cockpit/Cockpit.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/session/StateBattle.h"
#include "devtools/debug/ReadOuts.h"
#include "devtools/debug/UIDebugLogWindow.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/base/EnumName.h"
#include "engine/fields/Fields.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "home/lobby/StateHomeOnline.h"
#include "home/rooms/CustomRoomCreate.h"
#include "home/rooms/CustomRoomIdInput.h"
#include "home/rooms/CustomRoomManager.h"

namespace Qel {
namespace {

const Registered<UIDebugMenu> registered;

std::string ReadViewedPlayer() {
  const Ref<StateBattle> battle = StateBattle::Running();
  // Outside a battle, or before it has a cockpit, the empty text makes FrameStep hide the box.
  return battle && battle->cockpit ? UIDebugShow::Player(battle->cockpit->targetPlayer.Get()) : std::string();
}

Task<> CreateRoom() {
  // The battle's data comes first; if it can't be loaded, no room is made. JoinRoom keeps the same
  // order.
  if (!co_await StateHomeOnline::LoadDataRequiredForBattle()) co_return;
  co_await CustomRoomManager::I()->CreateCustomRoom(CustomRoomCreateForm::Online);
}

Task<> JoinRoom() {
  if (co_await StateHomeOnline::LoadDataRequiredForBattle()) co_await CustomRoomManager::I()->JoinCustomRoom({});
}

}  // namespace

void UIDebugMenu::Fields(FieldVisitor& f) {
  f("menu", menu);
  f("commands", commandColumn);
  f("roomButtons", roomButtons);
  f("battleHud", battleHud);
  f("readOuts", readOutColumn);
  f("logWindow", logWindow);
}

void UIDebugMenu::OnCreate() {
  // Fps is called here and returns the reader, while the other entries pass the reading function
  // itself.
  Add("FPS", UIDebugShow::Fps());
  Add("System", &UIDebugShow::System);
  Add("Device", &UIDebugShow::Device, /*isConstant=*/true);
  Add("Server", &UIDebugShow::Server);
  Add("Player", &ReadViewedPlayer);
  Add("Control", &UIDebugShow::Control);
  // Kept apart from the read-outs, because FrameStep also shows the aiming circles by this switch.
  aimToggle = Add("Aim", &UIDebugShow::AutoAim);
  commandToggle = ToolPanel(menu).AddToggle("Battle", [] {});
  AddCommands();
  ToolPanel(roomButtons).AddButton("Create Room", [] {
    // The task is tied to the lobby state and not to this menu. FrameStep shows these buttons only
    // while that state is running.
    CreateRoom().EndWith(StateHomeOnline::Running().Get()).Ignore();
  });
  ToolPanel(roomButtons).AddButton("Join Room", [] { JoinRoom().EndWith(StateHomeOnline::Running().Get()).Ignore(); });
  ToolPanel(menu).AddButton("Log", [this] { logWindow->SetWindowVisible(!logWindow->IsWindowVisible()); });
}

Ref<Toggle> UIDebugMenu::Add(std::string caption, std::function<std::string()> read, bool isConstant) {
  const Ref<SceneObject> box =
      Instantiate(BuiltinAssets::I()->LoadNow<Template>("DevTools/Debug/ReadOut.prefab"), readOutColumn);
  readOuts.push_back({ToolPanel(menu).AddToggle(std::move(caption), [] {}), box, std::move(read), isConstant});
  return readOuts.back().toggle;
}

void UIDebugMenu::AddCommands() {
  // Rows begin at the indices 0, 3, 6 and so on of the whole command list, in which the typed
  // commands count too, although their fields go into a row of their own.
  constexpr size_t PerRow = 3;
  const std::span<const DebugCommand> commands = DebugCommands();
  ToolPanel row;
  const ToolPanel fields = ToolPanel(commandColumn).Row();
  for (size_t i = 0; i < commands.size(); ++i) {
    const DebugCommand& command = commands[i];
    if (i % PerRow == 0 && command.type != DebugCommand::Typed) row = ToolPanel(commandColumn).Row();
    std::string caption(command.command);
    if (command.bindKey != Key::None) caption += fmt::format(" [{}]", NameOf(command.bindKey));
    if (command.type == DebugCommand::Held) {
      heldCommands.push_back({row.AddToggle(caption, [] {}), command});
    } else if (command.type == DebugCommand::Pressed) {
      // The player is looked up at the press, as it can change after the menu is built. The button
      // relies on StepCommands to hide the column while there is none.
      row.AddButton(caption, [&command] { command.callback(*CommandedPlayer(), command.amount); });
    } else {
      const Ref<InputField> field = fields.AddInputField(caption);
      field->content = InputField::Content::Digits;
      field->characterLimit = 6;
      field->onSubmit.Add(this, [&command, field] {
        // An empty field is skipped because std::stof throws on it. The digits and the limit of
        // six characters bound what else it can get.
        if (!field->GetText().empty()) command.callback(*CommandedPlayer(), std::stof(field->GetText()));
      });
    }
  }
  row.AddButton("Resurrection", [] {
    const Ref<PlayerServer> player = CommandedPlayer();
    Resurrect(player).EndWith(player->battle.Get()).Ignore();
  });
}

void UIDebugMenu::StepCommands() {
  const Ref<PlayerServer> player = CommandedPlayer();
  commandColumn->SetActive(player && commandToggle->IsOn());
  for (HeldCommand& held : heldCommands) {
    const bool isOn = held.toggle->IsOn() || Input::I()->IsHeld(held.command.bindKey);
    // Stores this frame's state and yields that of the last one. Without a player it becomes
    // false, so a player who appears later isn't sent a leftover stop.
    const bool wasRunning = std::exchange(held.isRunning, isOn && player);
    // While it is held, the callback runs every frame with the amount, and once more with 0 in the
    // first frame after. An amount of 5 held for two frames gives 5, 5, 0.
    if (player && (isOn || wasRunning)) held.command.callback(*player, isOn ? held.command.amount : 0);
  }
  for (const DebugCommand& command : DebugCommands()) {
    // The keys need a player but not the "Battle" switch, so they also work while the column is
    // hidden.
    const bool isPressed = command.type == DebugCommand::Pressed && Input::I()->WasPressed(command.bindKey);
    if (player && isPressed) command.callback(*player, command.amount);
  }
}

void UIDebugMenu::FrameStep() {
  StepCommands();
  roomButtons->SetActive(menu->IsActiveSelf() && StateHomeOnline::Running());
  battleHud->SetActive(aimToggle->IsOn());
  for (const ReadOut& readOut : readOuts) {
    // A constant text that is already shown isn't read again. Switching it off hides the box, so
    // switching it on later reads it once more; an empty result is tried again in the next frame.
    if (readOut.isConstant && readOut.toggle->IsOn() && readOut.box->IsActiveSelf()) continue;
    // The read function isn't called while its switch is off, so a hidden read-out costs next to
    // nothing.
    const std::string text = readOut.toggle->IsOn() ? readOut.read() : std::string();
    readOut.box->SetActive(!text.empty());
    if (!text.empty()) readOut.box->GetInChildren<Text>()->SetText(text);
  }
}

}  // namespace Qel
