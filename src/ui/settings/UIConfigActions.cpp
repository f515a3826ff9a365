// The buttons and the labels of the settings screen.

#include "assets/Assets.h"
#include "audio/SoundManager.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/graphics/Sprite.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "shell/Version.h"
#include "shell/settings/AccountManager.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/Captions.h"
#include "ui/settings/UIConfig.h"
#include "ui/settings/UIConfigChat.h"

namespace Qel {
namespace {

// Each name is that of a button in the template, and BindButtons gives every one of them an
// action, so these buttons show in battle and at home alike.
constexpr std::pair<std::string_view, IdStaticLink> Documents[] = {
    {"TermsOfService", IdStaticLink::UrlTermsOfService},
    {"BattleInstruction", IdStaticLink::UrlOperatingGuide},
    {"Help", IdStaticLink::UrlHelp},
    {"Credit", IdStaticLink::UrlCreditTitle},
    {"PrivacyProtection", IdStaticLink::UrlActProtectionPersonalInformation},
    {"CommercialTransactions", IdStaticLink::UrlActSpecifiedCommercialTransactions},
    {"FundSettlement", IdStaticLink::UrlActPaymentServices},
};

Task<> OpenDocument(IdStaticLink id) { co_await StaticLinkCatalog::I()->Open(id, /*load=*/true); }

// Passes on the dialog's task without waiting for it, so a caller must co_await the result before
// going on.
Task<bool> Confirm(TextUICommon question, UI::Canvas canvas) {
  return DialogHelper::ShowConfirmDialog(TextOf(question), "OK", "CANCEL", canvas);
}

}  // namespace

// Joins each button to its action once. Actions from the context may be empty, and Bind then hides
// the button; those made here from lambdas are never empty.
void UIConfig::BindButtons() {
  Bind("ExitBattle", context.exitBattle);
  Bind("EditProfile", context.editProfile);
  Bind("Transfer", context.transfer);
  Bind("Inquiry", context.inquiry);
  Bind("BattleTutorial", context.battleTutorial);
  Bind("BattleChat", [this] { return UIConfigChat::Show(this); });
  Bind("ResetConfig", [this] { return ResetConfig(); });
  Bind("ClearCache", [this] { return ClearCache(); });
  for (const auto& [name, id] : Documents) Bind(name, std::bind_front(&OpenDocument, id));
  // The lambda reads linkedService when the button is pressed, not when it is bound, so one button
  // links or unlinks according to the last UpdateLinkAccountButton. Without context.linkAccount an
  // empty action is passed, which hides the button.
  Bind("LinkAccount",
       context.linkAccount
           ? [this] { return linkedService == ::enm::THIRD_PARTY_TYPE_NONE ? LinkAccount() : UnlinkAccount(); }
           : ConfigScreenContext::Action());
  // Not awaited, so the other buttons needn't wait for the server's answer.
  if (context.linkAccount) SetupLinkAccountButton().EndWith(this).Ignore();
  ShowVersionAndName().EndWith(this).Ignore();
}

// An empty std::function converts to false, which switches the button's object off. The listener
// keeps its own copy of the action, so the caller's may go away.
void UIConfig::Bind(std::string_view buttonName, ConfigScreenContext::Action action) {
  SceneObject& button = Part(buttonName);
  button.SetActive(bool(action));
  button.Get<Button>()->onClick.Add(this, [this, action] { WhileBusy(*this, action()); });
}

Task<> UIConfig::ShowVersionAndName() {
  // EchoName listens before ShowName first fills the field, because ShowName writes only the field
  // and leaves textAccountName to EchoName.
  inputName->onValueChanged.Add(this, &UIConfig::EchoName);
  if (!context.isBattleMode) {
    UserManager::I()->ReactiveUser.ValueChanged.Add(this, [this] { ShowName(); });
    ShowName();
  }
  // Comes last because it suspends; the name is already set while the version loads.
  const std::string version = co_await LoadBuildVersion();
  textVersion->SetText("ver: " + version);
}

void UIConfig::ShowName() const { inputName->SetText(UserManager::I()->User().profile().name()); }

// Works on the bytes of UTF-8, where a character beyond the basic plane starts with a byte of 0xf0
// or more and takes four bytes. For example, "a", an emoji and "b" are six bytes and become
// "a**b", while a three-byte Japanese character is copied byte by byte.
void UIConfig::EchoName(const std::string& name) {
  constexpr uint8_t FirstOfFourBytes = 0xf0;
  std::string echo;
  for (size_t i = 0; i < name.size(); ++i) {
    // Where char is signed, such a byte is negative and would never reach 0xf0 without the cast.
    const bool isBeyondBasicPlane = static_cast<uint8_t>(name[i]) >= FirstOfFourBytes;
    echo += isBeyondBasicPlane ? "**" : std::string(1, name[i]);
    // Skips the three bytes that follow the first; the loop's own step then moves to the next
    // character. If the text is cut off in between, i passes the end and the loop stops.
    if (isBeyondBasicPlane) i += 3;
  }
  textAccountName->SetText(echo);
  // Written back only when something was replaced. The replaced text holds no such character, so a
  // further pass would change nothing and this can't go on in circles.
  if (echo != name) inputName->SetText(echo);
}

// The account comes before the local settings: if the player declines or the server can't be told,
// nothing local has changed yet. In battle the account is left alone.
Task<> UIConfig::ResetConfig() {
  if (!co_await Confirm(TextUICommon::CONFIGULATION_RESET_CONFIRM, UI::Canvas::System)) co_return;
  if (!context.isBattleMode && !co_await ResetAccountSwitches()) co_return;
  AccountManager::I()->config = AccountManager::CreateDefaultConfig();
  AccountManager::I()->CallConfigChangedAll();
  // The controls are set without notifying below, so the handler of the DeliveryMode switch
  // doesn't run and the sound manager has to be told here.
  if (SoundManager::I()) SoundManager::I()->OnConfigToggleDeliveryMode();
  ApplyValueWithoutNotify(AccountManager::I()->config);
  if (!context.isBattleMode) ShowName();
  co_await DialogHelper::ShowInformationDialog(TextOf(TextUICommon::CONFIGULATION_RESET_SUCCESS), UI::Canvas::System);
}

Task<> UIConfig::ClearCache() {
  if (!co_await Confirm(TextUICommon::CONFIG_CLEAR_CACHE_CONFIRM, UI::Canvas::System)) co_return;
  Assets::ClearCache();
  MasterDataHelper::I()->DeleteAllMasterData();
  co_await DialogHelper::ShowInformationDialog(TextOf(TextUICommon::CONFIG_CLEAR_CACHE_SUCCESS), UI::Canvas::System);
}

// Until the server has answered, linkedService holds only its initial value and a press could
// choose the wrong way. The button is therefore disabled first, and stays so if the request fails.
Task<> UIConfig::SetupLinkAccountButton() {
  const Ref<Button> button = Part("LinkAccount").Get<Button>();
  button->SetInteractable(false);
  const auto response = co_await HomeRequest::I()->Send<::Home::GetThirdParty>(HomeRequestOption::Pass(), {});
  if (response.Failed()) co_return;
  UpdateLinkAccountButton(response.Body().thirdpartytype());
  button->SetInteractable(true);
}

// Reached only with context.linkAccount set, since BindButtons binds no action otherwise. If it
// returns false, the button keeps its state.
Task<> UIConfig::LinkAccount() {
  const bool linked = co_await context.linkAccount();
  if (linked) UpdateLinkAccountButton(::enm::THIRD_PARTY_TYPE_GOOGLE);
}

Task<> UIConfig::UnlinkAccount() {
  if (!co_await Confirm(TextUICommon::LINK_SAVE_DATA_UNLINK_ACCOUNT_CONFIRM, UI::Canvas::Modal)) co_return;
  const auto response =
      co_await HomeRequest::I()->Send<::Home::UnlinkThirdParty>(HomeRequestOption::Cancellation(), {});
  // Changes the button only once the server has agreed, so after a failed request the next press
  // tries to unlink again.
  if (response.Succeeded()) UpdateLinkAccountButton(::enm::THIRD_PARTY_TYPE_NONE);
}

// Without a link, it shows the service with which one can be made.
void UIConfig::UpdateLinkAccountButton(::enm::ThirdPartyType service) {
  // Decides what the next press of the button does, so it must change together with the caption.
  linkedService = service;
  CaptionOf(*Part("LinkAccount").Get<Button>())
      .SetText(TextOf(service == ::enm::THIRD_PARTY_TYPE_NONE ? TextUICommon::LINK_SAVE_DATA_LINK_ACCOUNT_BUTTON
                                                              : TextUICommon::LINK_SAVE_DATA_UNLINK_ACCOUNT_BUTTON));
  imageLinkAccount->SetSprite(service == ::enm::THIRD_PARTY_TYPE_APPLE      ? spriteSignInWithApple
                              : service == ::enm::THIRD_PARTY_TYPE_FACEBOOK ? spriteFacebook
                                                                            : spriteGooglePlayGame);
}

}  // namespace Qel
