// Making the views that the playing and the watching cockpit share, and binding them to the rule.

#include "assets/ResourceManager.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/cockpit/PlayerConditionCameraEffectController.h"
#include "battle/hud/UIBattleAnnounce.h"
#include "battle/hud/UIBattleHUD.h"
#include "battle/hud/floats/UIFloatRoot.h"
#include "battle/hud/match/UIBattleFallingMoney.h"
#include "battle/hud/side/UIBattleMessageLog.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/PlayerShared.h"
#include "battle/player/roles/PlayerOnClient.h"
#include "battle/result/screens/ParticipantView.h"
#include "battle/session/StateBattle.h"
#include "battle/weapons/GangSkill.h"
#include "core/game/CharacterRecord.h"
#include "core/timeline/PlayableDirectorController.h"
#include "engine/base/Finally.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/controls/Button.h"
#include "online/team/VoiceChatManager.h"
#include "render/indicators/FxFieldArea.h"
#include "render/indicators/FxTargetCircle.h"
#include "tutorial/TutorialManager.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/settings/UIConfig.h"

namespace Qel {
namespace {

// Loads a template and makes one instance of it. A failed load gives null, so an effect can be
// absent without stopping the setup. The path is taken by value because the coroutine needs it
// beyond the caller's expression.
template <class T>
Task<Ref<T>> MakeEffect(std::string path) {
  const AssetRef<Template> original = co_await ResourceManager::I()->GetOrLoadAsset<Template>(path, "prefab");
  co_return original ? Instantiate(original)->template Get<T>() : nullptr;
}

}  // namespace

// Unlike an effect, a view is indispensable: a missing one throws and ends the setup that awaits
// it. Views that implement IUIBattle are also collected in disposableViews, for the time when
// another cockpit takes over.
Task<Ref<SceneObject>> Cockpit::RegisterViewObject(std::string path) {
  const Ref<SceneObject> view = co_await UIManager::I()->Register(UI::Canvas::Battle, path, this);
  if (!view) throw std::runtime_error("the battle has no view " + path);
  if (const Ref<IUIBattle> disposable = view->Get<IUIBattle>()) disposableViews.push_back(disposable);
  co_return view;
}

Task<> Cockpit::SetupPad() {
  uiBattleVirtualPad = co_await RegisterView<UIBattleVirtualPad>("UI/Battle/UIBattleVirtualPad");
  uiBattleVirtualPad->battle = battle;
}

Task<> Cockpit::SetupHud() {
  uiFloatRoot = co_await RegisterView<UIFloatRoot>("UI/Battle/UIFloatRoot");
  // The listener is added after uiFloatRoot has been made, so no hurt reported through it arrives
  // before that view is there.
  battle->battleClient->playerHurt.Add(this, &Cockpit::OnPlayerHurt);
  uiBattleHud = co_await RegisterView<UIBattleHUD>("UI/Battle/UIBattleHUD");
  uiBattleHud->Setup(battle);
  uiBattleHud->placeOfChat->SetActive(!IsAudience());
  // The view may have been set up by an earlier cockpit. Without clearing its listeners, one click
  // could open the settings more than once.
  uiBattleHud->buttonConfig->onClick.RemoveAll();
  uiBattleHud->buttonConfig->onClick.Add(this, [this] { OpenConfig().EndWith(this).Ignore(); });

  const Ref<VoiceChatManager> voices = VoiceChatManager::I();
  // The manager may be absent. The result is kept in a member because OpenConfig passes it on to
  // the settings screen.
  canUseVoiceChat = voices && voices->CanUseVoiceChat();
  if (canUseVoiceChat) uiBattleHud->buttonVoiceChat->onClick.Add(this, [voices] { voices->SwitchVoiceChatMute(); });
  // In a trial the button stays hidden even where voice chat can be used, while canUseVoiceChat
  // keeps its value for the settings screen.
  uiBattleHud->SetVoiceChatActive(canUseVoiceChat && battle->regulation.rule != Battle::Rule::Trial);
}

// The views are made one after another, and each gets its battle as soon as it has been
// registered.
Task<> Cockpit::SetupNotices() {
  uiBattleAnnounce = co_await RegisterView<UIBattleAnnounce>("UI/Battle/UIBattleAnnounce");
  uiBattleAnnounce->battle = battle;
  uiBattleMessageLog = co_await RegisterView<UIBattleMessageLog>("UI/Battle/UIBattleMessageLog");
  uiBattleMessageLog->battle = battle;
  uiBattleNetworkCondition = co_await RegisterView<UIBattleNetworkCondition>("UI/Battle/UIBattleNetworkCondition");
  uiBattleNetworkCondition->battle = battle;
}

// Shows the settings screen and waits until it closes. Trial and tutorial both count as practice,
// but the trial alone gets a way to leave the battle from here.
Task<> Cockpit::OpenConfig() {
  const Battle::Rule rule = battle->regulation.rule;
  ConfigScreenContext context{.isBattleMode = true,
                              .isPracticeBattle = rule == Battle::Rule::Trial || rule == Battle::Rule::Tutorial,
                              .canUseVoiceChat = canUseVoiceChat};
  if (rule == Battle::Rule::Trial) {
    // The callback holds its own reference and tests it, since the battle may be gone by the time
    // the player chooses to leave.
    context.exitBattle = [owner = battle] {
      if (owner) owner->Exit();
      return Task<>();
    };
  }
  uiBattleHud->SetEnableConfig(false, UI::DisableFlag::Cockpit);
  // The button comes back however the wait ends, by closing, by failure or by the task being cut
  // off. The HUD is captured by itself and tested, because it may have been destroyed meanwhile.
  const Finally showButton([hud = uiBattleHud] {
    if (hud) hud->SetEnableConfig(true, UI::DisableFlag::Cockpit);
  });
  co_await UIConfig::Show(UI::Canvas::Common, this, std::move(context));
}

Task<> Cockpit::SetupGroundEffects() {
  fxActionTargetCircle = co_await MakeEffect<FxTargetCircle>("Fx/battle_common/fx_target_circle_00");
  // The circle is made ahead of its use and stays hidden until something activates it.
  if (fxActionTargetCircle) fxActionTargetCircle->object->SetActive(false);

  fxFieldArea = co_await MakeEffect<FxFieldArea>("Fx/battle_common/fx_field_area");
  if (!fxFieldArea) co_return;
  // The field area is switched off by category, and the reasons differ: the gang action is held
  // off for the weapon, the two skills for the cockpit.
  fxFieldArea->SetEnable(false, UI::DisableFlag::Weapon, FxFieldArea::Category::GangAction);
  fxFieldArea->SetEnable(false, UI::DisableFlag::Cockpit, FxFieldArea::Category::GangSkill);
  fxFieldArea->SetEnable(false, UI::DisableFlag::Cockpit, FxFieldArea::Category::BulletSkill);
}

// The same two effects move from player to player, so RegisterPlayer calls this after each change.
// An effect that could not be loaded is passed over.
void Cockpit::AttachGroundEffects() const {
  const auto attach = [this](const auto& effect) {
    if (!effect) return;
    effect->object->SetParent(targetPlayer->object, Keep::LocalPose);
    // The small lift keeps the effect from lying in exactly the same plane as a floor at the
    // player's origin.
    effect->object->SetLocalPose({0, 0.01f, 0}, {});
  };
  attach(fxActionTargetCircle);
  attach(fxFieldArea);
}

// The object is hidden and not destroyed, so that PlayGangSkillEvent can activate it again.
void Cockpit::StopGangSkillEvent() const {
  if (specialSkillEventObject) specialSkillEventObject->SetActive(false);
}

// Moves the event forward, never back. With a target of 3 seconds, an event at 1.2 jumps to 3,
// while one at 4 is left alone.
void Cockpit::SkipGangSkillEventTo(float seconds) const {
  const auto event = specialSkillEventObject ? specialSkillEventObject->Get<PlayableDirectorController>() : nullptr;
  if (event && event->IsPlaying() && event->playableDirector->GetTime() <= seconds)
    event->SetTime(seconds, /*immediateEvaluation=*/true);
}

// Starts the scene of the viewed player's gang skill, and for one who plays also the close-up and
// the band. Without a character record or a gang skill nothing is shown. Each part whose asset is
// not available is left out by itself.
void Cockpit::PlayGangSkillEvent() {
  const auto& gang = targetPlayer->userData.characterCustomData;
  const Game::CharacterRecord* record = gang ? gang->Record() : nullptr;
  if (!record || !targetPlayer->status.gangSkill) return;
  const auto make = [](const std::string& path, Ref<SceneObject> parent) -> Ref<SceneObject> {
    const AssetRef<Template> original = ResourceManager::I()->GetAsset<Template>(path);
    return original ? Instantiate(original, parent) : nullptr;
  };

  const Ref<SceneObject> player = targetPlayer->object;
  const bool isAttached = targetPlayer->status.gangSkill->Data().attachToPlayer;
  // The event object is made once and then reused. An attached one moves along as a child of the
  // player, and a free one is placed at the player's pose for each play.
  if (!specialSkillEventObject) {
    specialSkillEventObject = make(record->SpecialSkillEventObjectPath(), isAttached ? player : nullptr);
  }
  if (specialSkillEventObject) {
    if (!isAttached) specialSkillEventObject->SetPose(player->Position(), player->Rotation());
    specialSkillEventObject->SetActive(true);
  }
  if (IsAudience()) return;  // the close-up and the band are for the player alone
  ShowCloseUp(make(record->SpecialSkillEventCutInCameraObjectPath(), player)).EndWith(this).Ignore();
  const Ref<SceneObject> band =
      make(record->SpecialSkillEventCutInUIObjectPath(), UIManager::Place(UI::Canvas::Battle).parent);
  if (band) band->GetInChildren<ParticipantView>()->ShowUser(targetPlayer->userData);
}

// Hides the tutorial and the overlays for as long as the close-up object exists. Without an object
// or a virtual camera in it, it returns before anything is counted or hidden.
Task<> Cockpit::ShowCloseUp(Ref<SceneObject> closeUp) {
  const Ref<VirtualCamera> shot = closeUp ? closeUp->GetInChildren<VirtualCamera>() : nullptr;
  if (!shot) co_return;
  shot->isolated = targetPlayer->object;
  const auto showLesson = [](bool isShown) {
    if (const Ref<TutorialManager> tutorial = TutorialManager::I()) tutorial->SetVisible(isShown);
  };
  // The next skill may begin before this close-up has ended. The last one to end shows everything again.
  ++shownCloseUps;
  // Runs at the end of the task, even if that is cut off. With two close-ups overlapping the count
  // is 2: the first to end leaves 1 and the lesson hidden, the second reaches 0 and shows it.
  const Finally restore([&] {
    if (--shownCloseUps == 0) showLesson(true);
  });
  showLesson(false);
  SetOverlaysVisible(false);
  while (closeUp) co_await NextFrame();
  // The guard above has not yet counted this close-up down, so 1 means that no other is running.
  // Once the result has begun, the overlays stay hidden.
  if (shownCloseUps == 1 && !IsBattleResultStarted()) SetOverlaysVisible(true);
}

// The announcements are switched through their object. The other views get the cockpit's own
// reason, which keeps it apart from reasons that others have set.
void Cockpit::SetOverlaysVisible(bool visible) {
  if (uiBattleAnnounce) uiBattleAnnounce->object->SetActive(visible);
  Show(visible, UI::DisableFlag::Cockpit, uiBattleHud, uiFloatRoot, uiBattleFallingMoney,
       playerConditionCameraEffectController);
}

}  // namespace Qel
