/*
 * Builds the boot menu out of tool panels, fills it with the choices of the last run, and applies
 * them when one of its two boot buttons is pressed. Choose adds the component and waits for
 * booted; OnCreate builds the rows; Boot hands the choices to the network, asset, user, game and
 * tutorial managers, stores them and sets booted, after which Choose destroys the menu. The
 * widgets themselves hold the choices in the meantime, so AssetServer and Boot read them straight
 * from there.
 */
#include "devtools/debug/UIDebugBoot.h"

#include <algorithm>

#include "assets/Assets.h"
#include "engine/app/Option.h"
#include "engine/net/Url.h"
#include "engine/storage/Folders.h"
#include "engine/storage/Preferences.h"
#include "online/net/NetworkConfig.h"
#include "online/user/UserManager.h"
#include "shell/GameManager.h"
#include "shell/Version.h"
#include "tutorial/TutorialManager.h"

namespace Qel {
namespace {

// The choices are stored under these names. A changed name makes the menu miss what was stored
// before and start from its default.
constexpr std::string_view HomeNetworkKey = "HomeNetworkUse";
constexpr std::string_view AddressKey = "HomeNetworkL4Address";
constexpr std::string_view SceneOptimizationKey = "EnableSceneOptimization";
constexpr std::string_view AssetSourceKey = "ManagedAssetsSelectedPresetIndex_v3";
constexpr std::string_view BranchKey = "ManagedAssetsCustomUri";
constexpr std::string_view StorePurchaseKey = "HomeStorePurchase";

// Of the content that tools/pack makes, unless it is given another.
constexpr std::string_view CatalogKey = "jyrn-local-tree!";

// The order is that of the dropdown's entries in AddAssetSettings, and the number is stored in the
// preferences. Moving an entry would change what a stored choice means.
enum AssetSource { DefaultBranch, CustomBranch, LocalBundles };

const Option bootMenu("boot-menu", "", "choose the home server on the screen before the login");

struct Preset {
  std::string label;
  // Host and port without the scheme, in the form that the address field shows and the preferences
  // store.
  std::string address;
  bool ssl = false;
};

// The first is the server for which this run was started.
const std::vector<Preset>& AddressPresets() {
  // Made at the first call and then kept. The menu's rows are built before Boot overrides the
  // host, so the first preset keeps the server of the start.
  static const std::vector<Preset> presets = [] {
    const std::string& started = NetworkConfig::I()->ServiceURI();
    return std::vector<Preset>{{"As started", started.substr(started.find("//") + 2), started.starts_with("https:")},
                               {"Local", "127.0.0.1:8080", false},
                               {"Local, over TLS", "localhost:443", true}};
  }();
  return presets;
}

}  // namespace

Task<> UIDebugBoot::Choose() {
  // Only once, since the content of the first server stays in use.
  static bool wasShown = false;
  // The order of the conditions matters: the exchange runs last, so a call that is turned away by
  // the option or on a server doesn't use up the one showing.
  if (!bootMenu || GameManager::IsServer() || std::exchange(wasShown, true)) co_return;
  const Ref<UIDebugBoot> menu = ToolPanel::OnScreen(UI::Canvas::Debug).object->Add<UIDebugBoot>();
  // A refused Boot doesn't set booted, so the wait goes on until a choice is accepted.
  co_await menu->booted.Answer();
  Destroy(menu->object);
}

void UIDebugBoot::OnCreate() {
  const ToolPanel screen(object);
  screen.Row().AddLabel(fmt::format("ver: {}", AppVersion()));
  // The settings come before the buttons, because allowTutorial reads the home server switch that
  // AddNetworkSettings creates.
  AddAssetSettings(screen);
  AddNetworkSettings(screen);
  const ToolPanel buttons = screen.Row();
  buttons.AddButton("Boot", [this] { Boot(/*withBattleTutorial=*/false); });
  battleTutorialButton = buttons.AddButton("Battle tutorial", [this] { Boot(/*withBattleTutorial=*/true); });
  // The tutorial can be chosen only together with the home server.
  const auto allowTutorial = [this] { battleTutorialButton->SetInteractable(useHomeNetworkToggle->IsOn()); };
  useHomeNetworkToggle->onValueChanged.Add(this, allowTutorial);
  // The stored value was put into the switch before the listener was added, so the button's first
  // state has to be set by hand.
  allowTutorial();
  message = screen.Row().AddLabel("");
}

void UIDebugBoot::AddAssetSettings(const ToolPanel& screen) {
  managedAssetsDropdown = screen.AddDropdown(
      "Assets", {"AssetBundle Default (master) Branch", "AssetBundle Custom Branch", "Local AssetBundle"});
  managedAssetsInputField = screen.AddInputField("Branch");
  // The button goes into the field's own parent, and so stands beside the field.
  ToolPanel(managedAssetsInputField->object->Parent()).AddButton("Reset", [this] {
    managedAssetsInputField->SetText("master");
  });
  enableSceneOptimizationToggle = screen.Row().AddToggle("Scene optimization", [] {});

  const Ref<Preferences> preferences = Preferences::I();
  const auto source = int(preferences->GetInteger(AssetSourceKey, DefaultBranch));
  // A stored number outside 0 to 2 falls back to the default branch, so 3 selects entry 0.
  managedAssetsDropdown->SetValue(source >= DefaultBranch && source <= LocalBundles ? source : DefaultBranch);
  managedAssetsInputField->SetText(preferences->GetText(BranchKey));
  // If nothing is stored, the 1 given here counts, and the optimization is on.
  enableSceneOptimizationToggle->SetIsOn(preferences->GetInteger(SceneOptimizationKey, 1) != 0);
}

void UIDebugBoot::AddNetworkSettings(const ToolPanel& screen) {
  userCodeInputField = screen.AddInputField("User code");
  ToolPanel(userCodeInputField->object->Parent()).AddButton("Clear", [this] { userCodeInputField->SetText(""); });
  std::vector<std::string> labels;
  // The labels keep the order of the presets, since SelectPreset uses the dropdown's value as an
  // index into them.
  for (const Preset& preset : AddressPresets()) labels.push_back(preset.label);
  homeL4AddressDropdown = screen.AddDropdown("Server", std::move(labels), [this] { SelectPreset(); });
  homeL4AddressInputField = screen.AddInputField("Address");
  const ToolPanel switches = screen.Row();
  useHomeNetworkToggle = switches.AddToggle("Home server", [] {});
  sslToggle = switches.AddToggle("SSL", [] {});
  useStorePurchaseToggle = switches.AddToggle("Store", [] {});  // stored, but nothing asks for it

  // Fills in the address and the SSL switch from the entry on which the dropdown starts. They
  // remain if no address is stored.
  SelectPreset();
  const Ref<Preferences> preferences = Preferences::I();
  // Anything but the exact text "False" counts as on. Boot must therefore go on writing just this
  // spelling.
  useHomeNetworkToggle->SetIsOn(preferences->GetText(HomeNetworkKey) != "False");
  userCodeInputField->SetText(preferences->GetText(UserManager::DebugUserCodeKey));
  useStorePurchaseToggle->SetIsOn(preferences->GetText(StorePurchaseKey) != "False");
  if (!preferences->Has(AddressKey)) return;
  const std::string address = preferences->GetText(AddressKey);
  // The stored address is looked up among the presets: "localhost:443" is found at index 2, unless
  // the run was started with that same address, since the first match counts.
  const auto preset = std::ranges::find(AddressPresets(), address, &Preset::address);
  if (preset != AddressPresets().end()) {
    homeL4AddressDropdown->SetValue(static_cast<int>(preset - AddressPresets().begin()));
  }
  // The text comes after the dropdown, because SelectPreset writes the preset's address into this
  // field. An address that belongs to no preset is shown as it was stored.
  homeL4AddressInputField->SetText(address);
}

void UIDebugBoot::SelectPreset() {
  const Preset& preset = AddressPresets().at(static_cast<size_t>(homeL4AddressDropdown->Value()));
  homeL4AddressInputField->SetText(preset.address);
  sslToggle->SetIsOn(preset.ssl);
}

// Empty to let the login ask the home server.
std::string UIDebugBoot::AssetServer() const {
  if (managedAssetsDropdown->Value() == DefaultBranch) {
    // Without the home server no login can name a content server, so the service's own address is
    // used.
    return useHomeNetworkToggle->IsOn() ? std::string() : NetworkConfig::I()->ServiceURI();
  }
  // The local content lies in a folder next to that of the program, and is addressed by a file
  // URL.
  if (managedAssetsDropdown->Value() == LocalBundles) return Url::OfFile(Folders::Program() / "../content").Text();
  const std::string branch = managedAssetsInputField->GetText();
  // Boot catches this and shows the text in the menu's last row.
  if (branch.empty()) throw std::invalid_argument("the branch has no name");
  return fmt::format("{}/{}", NetworkConfig::I()->ServiceURI(), branch);
}

void UIDebugBoot::Boot(bool withBattleTutorial) {
  const std::string address = homeL4AddressInputField->GetText();
  try {
    // The host is overridden first, because AssetServer may build its address from ServiceURI.
    NetworkConfig::I()->OverrideStagingHost(address, {.ssl = sslToggle->IsOn()});
    if (const std::string server = AssetServer(); !server.empty()) Assets::UseServer(server, CatalogKey);
  } catch (const std::invalid_argument& wrong) {
    // The return comes before anything is stored and before booted is set, so the menu stays open
    // for another try.
    return message->SetText(wrong.what());
  }
  const bool useHomeNetwork = useHomeNetworkToggle->IsOn();
  // These two go together: without the home server the user manager is marked unavailable and its
  // object is switched off.
  UserManager::I()->unavailable = !useHomeNetwork;
  UserManager::I()->object->SetActive(useHomeNetwork);
  UserManager::I()->startedByDebugBoot = true;
  GameManager::I()->systemSettings.enableSceneOptimization = enableSceneOptimizationToggle->IsOn();
  const Ref<TutorialManager> tutorial = TutorialManager::I();  // none with --no-tutorial
  if (tutorial && withBattleTutorial) tutorial->SetForcePlay(true);
  Preferences::I()->SetText(HomeNetworkKey, useHomeNetwork ? "True" : "False");
  Preferences::I()->SetText(AddressKey, address);
  // The bool is stored as 1 or 0, and AddAssetSettings takes any number but 0 as on.
  Preferences::I()->SetInteger(SceneOptimizationKey, enableSceneOptimizationToggle->IsOn());
  Preferences::I()->SetInteger(AssetSourceKey, managedAssetsDropdown->Value());
  Preferences::I()->SetText(BranchKey, managedAssetsInputField->GetText());
  Preferences::I()->SetText(UserManager::DebugUserCodeKey, userCodeInputField->GetText());
  Preferences::I()->SetText(StorePurchaseKey, useStorePurchaseToggle->IsOn() ? "True" : "False");
  // A failed save is ignored, so it doesn't keep the game from booting.
  Preferences::I()->Save().Ignore();  // also for a run that crashes
  // This must stay last, since it lets Choose go on and destroy this menu.
  booted.Set();
}

}  // namespace Qel
