#include "app/introduction/AccountCreate.h"

#include "app/introduction/StoreAccount.h"
#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/task/Combine.h"
#include "engine/text/Font.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/graphics/Sprite.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/InvalidCharacters.h"
#include "online/masterdata/catalogs/ChatCatalogs.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/platform/DeviceUtility.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "proto/tables/ProfileIcon.pb.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/UISpriteManager.h"

namespace Qel {
namespace {

const Registered<AccountCreateView, AccountCreatePresenter> registered;

constexpr int FreeIconType = 0;  // the others are rewards

// Others would see a box in place of a letter that the font lacks.
bool IsAllowedInName(char32_t character) {
  const AssetRef<Font>& font = SystemFonts::I()->Get(/*bold=*/true);
  return !IsInvalidCharacter(character) && character <= U'\uffff' && (!font || font->HasGlyphFor(character));
}

}  // namespace

void AccountCreateView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("iptName", iptName);
  f("txtComplaint", txtComplaint);
  f("btnRegister", btnRegister);
  f("templateIcon", templateIcon);
  f("imgChosenIcon", imgChosenIcon);
}

void AccountCreateView::AddIcon(int32_t id, AssetRef<Sprite> picture) {
  const Ref<SceneObject> cell = Instantiate(*templateIcon->object, templateIcon->object->Parent());
  cell->name = fmt::format("Icon{}", id);
  cell->SetActive(true);
  cell->GetInChildren<SpriteImage>(Inactive::Include)->SetSprite(picture);
  const Ref<Toggle> toggle = cell->Get<Toggle>();
  toggle->onValueChanged.Add(this, [this, id, picture](bool on) {
    if (!on) return;
    chosenIconId = id;
    imgChosenIcon->SetSprite(picture);
  });
  if (chosenIconId == 0) toggle->SetIsOn(true);
}

void AccountCreatePresenter::Setup() {
  accountStored.emplace(this);
  view->iptName->onValidateInput = [this](std::string_view, size_t, char32_t added) {
    if (IsAllowedInName(added)) return added;
    view->txtComplaint->SetText(TextOf(TextUICommon::ACCOUNT_NAME_INPUT_UNKNOWN_LETTER));
    return U'\0';
  };
  view->iptName->onValueChanged.Add(this, [this] { view->txtComplaint->SetText(""); });
  view->btnRegister->onClick.Add(this, [this] { WhileBusy(*view, Register()); });
}

LoadSet AccountCreatePresenter::RequiredMasterData() const { return {ProfileIconCatalog::I(), NgWordCatalog::I()}; }

Task<> AccountCreatePresenter::Prepare() {
  std::vector<int32_t> ids;
  std::vector<Task<AssetRef<Sprite>>> loads;
  for (const auto* icon : ProfileIconCatalog::I()->SortedList()) {
    if (icon->type() != FreeIconType) continue;
    ids.push_back(icon->id());
    loads.push_back(UISpriteManager::LoadAccountIconSprite(icon->id()));
  }
  const std::vector<AssetRef<Sprite>> pictures = co_await All(std::move(loads));
  for (size_t i = 0; i < ids.size(); ++i) view->AddIcon(ids[i], pictures[i]);
}

void AccountCreatePresenter::OnPressBackKey() {
  ToastUtility::ShowToastMessage(TextOf(TextUICommon::BACK_KEY_IS_INVALID));
}

bool AccountCreatePresenter::CheckName() const {
  std::string name = view->iptName->GetText();
  const bool isAllowed = NgWordCatalog::I()->CheckWord(name, /*isCheckInvalidChar=*/true);
  view->iptName->SetText(name);
  const TextUICommon complaint = name.empty() ? TextUICommon::ACCOUNT_NAME_INPUT_CHARS_LENGTH_SHORT
                                              : TextUICommon::ACCOUNT_NAME_INPUT_INCLUDE_IGNORE_WORDS;
  view->txtComplaint->SetText(isAllowed ? "" : TextOf(complaint));
  return isAllowed;
}

Task<> AccountCreatePresenter::Register() {
  if (!CheckName()) co_return;
  const Ref<UserManager> user = UserManager::I();
  ::Home::Register::Req request;
  request.set_name(view->iptName->GetText());
  request.set_iconid(view->chosenIconId);
  *request.mutable_deviceinfo() = DeviceUtility::GetDeviceInfo();
  request.set_deviceid(DeviceUtility::GetDeviceId());
  request.set_cancelusercode(user->UserCode());
  request.set_debug(user->startedByDebugBoot);
  if (!user->isRecoveringAccount) request.set_debugusercode(user->UserCode());
  const auto response =
      co_await HomeRequest::I()->Send<::Home::Register>(HomeRequestOption::Cancellation(), std::move(request));
  if (response.Failed()) co_return;

  co_await StoreAccount(response.Body().usercode(), response.Body().userid());
  user->isRecoveringAccount = false;
  co_await FinishClosing();
  accountStored->Set();
}

}  // namespace Qel
