/*
 * Runs the gang menu, where the player looks through the gangs, chooses the main one and edits the
 * costumes of those owned. The record `shown` drives the view: Select replaces it and redraws
 * texts, list, gauges and model, while the costume editor changes it in place. Costumes go to the
 * server when the editor closes or the menu is left. A new main gang goes there only on leaving,
 * from chosenGangId, which Select changes for owned gangs alone. Each request updates the local
 * data only after it has succeeded.
 */
#include "home/collection/GangMenu.h"

#include "actor/ActorPlayer.h"
#include "audio/CharacterVoicePlayer.h"
#include "audio/SoundManager.h"
#include "core/OpenViewCancelledException.h"
#include "core/game/Card.h"
#include "engine/fields/Fields.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "home/collection/GangSelectItem.h"
#include "home/collection/ModelTurntable.h"
#include "home/stage/HomeGangManager.h"
#include "home/stage/HomePlayer.h"
#include "home/stage/ModelView.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/net/HomeRequestHelper.h"
#include "online/net/ProtocolEx.h"
#include "online/net/ServerDateTime.h"
#include "online/team/TeamManager.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/enumeration.pb.h"
#include "proto/home.pb.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/GangData.pb.h"
#include "proto/tables/GangPartsData.pb.h"
#include "proto/tables/GangTeam.pb.h"
#include "tutorial/TutorialManager.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/ButtonToggle.h"
#include "ui/framework/widgets/DoubleTap.h"
#include "ui/framework/widgets/DropdownSelector.h"
#include "ui/framework/widgets/ValueAnimation.h"

namespace Qel {
namespace {

const Registered<GangStatGauge, GangMenuView, GangMenuPresenter> registered;

using Game::PartsKind;

constexpr int HunterType = 1;
constexpr int MostOfAStat = 120;  // fills a gauge
constexpr float GaugeSeconds = 0.4f;

// One of a gang's values, and the kind of card that raises it.
struct Stat {
  Game::Card::ParamType param;
  // A pointer to the row's getter, which lets ShowStats read the different values in one loop.
  int32_t (::GangData::Item::*base)() const;
  float factor;
};
// In the order of the gauges.
constexpr std::array Stats = {Stat{Game::Card::ParamType::Attack, &::GangData::Item::attack, 1},
                              Stat{Game::Card::ParamType::Life, &::GangData::Item::life, 1},
                              Stat{Game::Card::ParamType::GA, &::GangData::Item::gangaction, 1.66f},
                              Stat{Game::Card::ParamType::Speed, &::GangData::Item::move, 10},
                              Stat{Game::Card::ParamType::RobberyPower, &::GangData::Item::robbery, 1}};

// What the cards of the main magazine add to a gang's value.
float BonusRate(Game::Card::ParamType param) {
  // Rates are added up: two cards with 0.125 for the same value give 0.25. A card counts with its
  // present level, and one that the table doesn't have adds nothing.
  float rate = 0;
  for (const auto& bullet : UserManager::I()->User().mainbullet()) {
    const auto* row = BulletDataCatalog::I()->FindById(bullet.bulletid());
    if (row && row->mainparamtype() == int32_t(param))
      rate += BulletDataExt::GetMainParam(*row, ProtocolEx::GetBulletLevel(bullet).level);
  }
  return rate;
}

void AddDefaultCostume(::common::Gangster& gang) {
  ::common::Costume& costume = *gang.add_costume();
  // The new costume is already counted, so the first one gets index 0.
  costume.set_index(gang.costume_size() - 1);
  for (const int64_t id : GangDataExt::DefaultPartsIds(GangDataCatalog::I()->GetById(gang.gangid())))
    costume.add_partsid(id);
}

// The player's record, or one that only shows a gang that the player lacks.
::common::Gangster RecordOf(int32_t gangId) {
  // This works on a copy, so the repairs below don't touch the player's own data.
  const auto held = UserData::I()->Gang->Get(gangId);
  ::common::Gangster gang = held ? *held : ::common::Gangster();
  gang.set_gangid(gangId);
  // A gang that the player lacks is shown in its default costume, even if a record with costumes
  // exists for it.
  if (gang.count() == 0) gang.clear_costume();
  if (gang.costume().empty()) AddDefaultCostume(gang);
  // There is at least one costume by now, so 0 is a valid choice when the stored index points
  // outside the list.
  if (gang.costumeindex() < 0 || gang.costumeindex() >= gang.costume_size()) gang.set_costumeindex(0);
  for (int i = 0; i < gang.costume_size(); ++i) {
    gang.mutable_costume(i)->set_index(i);
    // Part ids are looked up by kind. Resize adds a 0 for each kind that is missing and cuts off
    // surplus ones, so that the lookup stays within the list.
    gang.mutable_costume(i)->mutable_partsid()->Resize(int(Game::PartsKindCount), 0);
  }
  return gang;
}

// The main gang, or another one if the table doesn't have it any more. Null for an empty table.
const ::GangData::Item* GangToOpenWith() {
  if (const auto* main = GangDataCatalog::I()->FindById(UserManager::I()->GetMainCharacter().id())) return main;
  const auto rows = GangDataCatalog::I()->List();
  // Without the main gang, the first one that the player owns is taken, and failing that the first
  // row of the table.
  const auto owned = std::ranges::find_if(rows, [](const auto* row) { return RecordOf(row->id()).count() > 0; });
  return owned != rows.end() ? *owned : rows.empty() ? nullptr : rows.front();
}

// Shows the player's new main gang wherever it is to be seen: on the street, and to the team.
void ShowMainGang(const ::common::Character& gang) {
  // The new gang is stored before the user is published, so that listeners who read it find the
  // new one.
  UserManager::I()->SetMainCharacter(gang);
  UserManager::I()->PublishUser();
  // There may be no street, or no figure of the player on it; then only the data changes. The
  // change of the figure isn't waited for.
  if (const auto street = HomeGangManager::I(); street && street->Own) street->Own->ChangeActorAsync(gang).Ignore();
  if (TeamManager::I()->IsTeaming()) TeamManager::I()->ChangeOwnMemberData(gang);
}

Task<> SetMainGang(int32_t gangId) {
  ::Home::SetMainGang::Req request;
  request.set_gangid(gangId);
  const auto answer = co_await HomeRequest::I()->Send<::Home::SetMainGang>(std::move(request));
  // The character is built from the completed record, so it has a valid costume. After a failure
  // the old main gang stays in place.
  if (answer.Succeeded()) ShowMainGang(ProtocolEx::ToCharacter(RecordOf(gangId)));
}

// Sends only the costumes that have changed.
Task<> SetCostume(::common::Gangster edited) {
  const auto held = UserData::I()->Gang->Get(edited.gangid());
  // A gang that the player lacks has a record just for show, and nothing of it is sent.
  if (!held || held->count() == 0) co_return;
  ::Home::SetCostume::Req request;
  request.set_gangid(edited.gangid());
  request.set_costumeindex(edited.costumeindex());
  for (const ::common::Costume& costume : edited.costume()) {
    // A costume is kept if the held record has the same part ids in the same order at its index.
    // Costumes that SelectCostume has added lie beyond the held size, so the first test fails and
    // they are sent.
    const bool isKept = costume.index() < held->costume_size() &&
                        std::ranges::equal(costume.partsid(), held->costume(costume.index()).partsid());
    if (isKept) continue;
    // The server refuses a costume with a part that is gone from the tables.
    auto& parts = *(*request.add_costume() = costume).mutable_partsid();
    // The replacement is made in the request's copy and leaves `edited` as it was. An id of 0
    // stays 0 either way.
    std::ranges::replace_if(parts, [](int64_t id) { return !GangPartsDataCatalog::I()->FindById(id); }, 0);
  }
  // Choosing another costume without changing one still needs a request, which then carries just
  // the index.
  if (request.costume().empty() && edited.costumeindex() == held->costumeindex()) co_return;
  const auto answer = co_await HomeRequest::I()->Send<::Home::SetCostume>(std::move(request));
  if (answer.Failed()) co_return;
  held->set_costumeindex(edited.costumeindex());
  *held->mutable_costume() = edited.costume();
  // The main gang is also seen outside this menu, so its new costume has to be passed on there.
  if (UserManager::I()->GetMainCharacter().id() == edited.gangid()) ShowMainGang(ProtocolEx::ToCharacter(*held));
}

}  // namespace

// Rounds up, so a positive bonus is at least 1. A rate of 0.25 on a base of 50 with factor 1 gives
// 12.5 and so 13; on a base of 3 with factor 10 it gives 7.5 and so 8.
int GangStatBonus(float rate, int base, float factor) { return int(std::ceil(rate * float(base) * factor)); }

void GangStatGauge::Fields(FieldVisitor& f) {
  f("baseGauge", baseGauge);
  f("bonusGauge", bonusGauge);
  f("valueText", valueText);
}

// The bonus gauge is filled up to the sum, so the part of it beyond the base gauge is the bonus. A
// base of 60 and a bonus of 12 fill the gauges to 0.5 and 0.6, and the text reads "60 +12".
void GangStatGauge::Show(int base, int bonus) const {
  ImageFillAnimation::Start(*baseGauge, float(base) / MostOfAStat, GaugeSeconds);
  ImageFillAnimation::Start(*bonusGauge, float(base + bonus) / MostOfAStat, GaugeSeconds);
  valueText->SetText(bonus > 0 ? fmt::format("{} +{}", base, bonus) : std::to_string(base));
}

void GangMenuView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("model", model);
  f("turntable", turntable);
  f("nameText", nameText);
  f("teamText", teamText);
  f("teamLogo", teamLogo.image);
  f("typeText", typeText);
  f("typeImage", typeImage.image);
  f("skillText", skillText);
  f("actionText", actionText);
  f("presentation", presentation);
  f("selection", selection);
  f("statGauges", statGauges);
  f("gangList", gangList);
  f("costumeButton", costumeButton);
  f("introductionButton", introductionButton);
  f("costumeEditor", costumeEditor);
  f("costumeSelector", costumeSelector);
  f("partsTabs", partsTabs);
  f("partsList", partsList);
  f("costumeDoneButton", costumeDoneButton);
  f("closeButton", closeButton);
}

LoadSet GangMenuPresenter::RequiredMasterData() const {
  return {GangDataCatalog::I(),      GangPartsDataCatalog::I(),    GangTeamCatalog::I(),
          BulletDataCatalog::I(),    BulletExpCatalog::I(),        BulletLimitBreakCatalog::I(),
          Texts(TextType::TextGang), Texts(TextType::TextUIBullet)};
}

void GangMenuPresenter::Setup() {
  // Not before the view is there, since the model needs its picture to be awake.
  view->OnViewOpen.Add(this, [this] { Select(RecordOf(GangToOpenWith()->id())); });
  view->gangList->onRowMade.Add(this, [this](GangSelectItem& item) {
    // The record is read at the tap, so the handler selects the gang that the item shows at that
    // moment.
    item.object->Get<Button>()->onClick.Add(&item, [this, &item] { Select(item.gangParam->user, /*speaks=*/true); });
  });
  view->costumeButton->onClick.Add(this, [this] { EditCostume(true); });
  view->introductionButton->onClick.Add(this, [this] { WhileBusy(*view, OpenIntroduction()); });
  view->costumeSelector->OnSelectChanged.Add(this, &GangMenuPresenter::SelectCostume);
  for (int kind = 0; kind < std::ssize(view->partsTabs); ++kind) {
    // A kind without a tab has a null entry, which keeps each index equal to its PartsKind.
    if (!view->partsTabs[kind]) continue;
    view->partsTabs[kind]->OnToggleOn.Add(this, [this, kind] { ShowParts(PartsKind(kind)); });
  }
  view->partsList->onRowMade.Add(this, [this](CostumePartItem& item) {
    item.object->Get<Button>()->onClick.Add(&item, [this, &item] { Wear(item.PartId()); });
  });
  view->costumeDoneButton->onClick.Add(this, [this] { WhileBusy(*view, CloseEditor()); });
  view->closeButton->onClick.Add(this, &GangMenuPresenter::OnPressBackKey);
}

Task<> GangMenuPresenter::Prepare() {
  const bool isLoaded = co_await UserData::I()->Gang->Load(/*forceReload=*/false);
  // The handler for the opened view uses the result of GangToOpenWith without a test, so an empty
  // table has to cancel the opening here.
  if (!isLoaded || !GangToOpenWith()) throw OpenViewCancelledException();
  // Starting from the main gang means that leaving without another choice sends no request.
  chosenGangId = UserManager::I()->GetMainCharacter().id();
}

void GangMenuPresenter::ShowGangs() const {
  std::vector<const ::GangData::Item*> rows;
  // Gangs whose release date hasn't been reached are left out.
  std::ranges::copy_if(GangDataCatalog::I()->List(), std::back_inserter(rows),
                       [](const auto* row) { return ServerDateTime::I()->HasReached(row->releasedata()); });
  std::vector<GangParams> gangs;
  std::ranges::stable_sort(rows, {}, &::GangData::Item::display);
  for (const auto* row : rows) gangs.push_back({RecordOf(row->id()), row->id() == shown.gangid()});
  // The rows are sorted before they are partitioned, and both steps are stable, so owned gangs
  // come first and each group keeps its display order. If the gang with display 1 is lacking and
  // those with 2 and 3 are owned, the list reads 2, 3, 1.
  std::ranges::stable_partition(gangs, [](const GangParams& gang) { return gang.user.count() > 0; });
  view->gangList->SetRows(std::move(gangs));
}

void GangMenuPresenter::Select(const ::common::Gangster& gang, bool speaks) {
  // This has to come first, because ShowGangs, ShowStats and ShowModel read `shown`.
  shown = gang;
  const bool isOwned = gang.count() > 0;
  // Looking at a gang that the player lacks keeps the last owned choice, and Leave sends that one.
  if (isOwned) chosenGangId = gang.gangid();
  const ::GangData::Item& row = GangDataCatalog::I()->GetById(gang.gangid());
  const auto* team = GangTeamCatalog::I()->FindById(row.teamid());
  // A closed team is treated like a missing one: neither its name nor its logo appears.
  const bool showsTeam = team && !team->closed();
  view->nameText->SetText(GangDataExt::Name(row));
  view->teamText->SetText(showsTeam ? GangTeamExt::Name(*team) : "");
  view->teamLogo.Load(showsTeam ? GangTeamExt::LogoImagePath(*team) : "");
  view->typeText->SetText(GangTypeName(row));
  view->typeImage.Load(GangTypeImagePath(row));
  view->skillText->SetText(TextOf(TextType::TextGang, KeyHash(fmt::format("GANG_SKILL_{}_NAME", row.skillid()))));
  view->actionText->SetText(TextOf(TextType::TextGang, KeyHash(fmt::format("GANG_ACTION_{}_NAME", row.actionid()))));
  view->costumeButton->object->SetActive(isOwned);
  EditCostume(false);
  ShowGangs();
  ShowStats();
  // The model isn't waited for, so the texts and gauges can be seen while it loads.
  ShowModel(speaks).EndWith(this).Ignore();
  SoundManager::I()->PlayBgmByCharacterAndDeliveryMode(gang.gangid());
  if (isOwned && row.type() == HunterType)
    TutorialManager::PlayUnlessCleared(::enm::TUTORIAL_ID_HOME_HUNTERTYPE, TutorialTrigger::GangHunterType);
}

void GangMenuPresenter::ShowStats() const {
  const ::GangData::Item& row = GangDataCatalog::I()->GetById(shown.gangid());
  for (size_t i = 0; i < Stats.size(); ++i) {
    const int base = (row.*Stats[i].base)();
    // Stats and the view's gauges go by the same index, and at() throws if the view has fewer
    // gauges. The bonus comes from the main magazine, so it applies to gangs that the player lacks
    // as well.
    view->statGauges.at(i)->Show(base, GangStatBonus(BonusRate(Stats[i].param), base, Stats[i].factor));
  }
}

Task<> GangMenuPresenter::ShowModel(bool speaks) {
  const bool isNew = co_await view->model->Show(ProtocolEx::ToCharacter(shown));
  // The callers have set the camera and pose already, but perhaps before this model was there, so
  // both are set again now.
  ShowWhatIsEdited();
  // The voice is heard only after a tap in the gang list, which passes true, and not when Show
  // reports that the model isn't new.
  if (!isNew || !speaks) co_return;
  if (const auto voice = view->model->Actor()->object->Get<CharacterVoicePlayer>())
    voice->Play(SoundDefine::VoiceGroupId::Menu_Selected);
}

// Points the camera at the part that is edited. The gang holds its weapon unless another part is edited.
void GangMenuPresenter::ShowWhatIsEdited() const {
  const HomeGangSettings::GangMenuCameraSettings cameras =
      HomeGangSettings::Of(Game::CharacterId(shown.gangid()))->gangMenuCameraSettings;
  const bool isEditing = view->costumeEditor->IsActive();
  const bool showsHead = partsKind == PartsKind::Head || partsKind == PartsKind::Eye;
  const bool showsWeapon = partsKind == PartsKind::WeaponA || partsKind == PartsKind::WeaponB;
  // Weapons share the whole-body camera with the clothes; only the pose set below differs.
  view->model->SetCamera(!isEditing  ? cameras.normalViewCamera
                         : showsHead ? cameras.headPartsViewCamera
                                     : cameras.wholeBodyViewCamera);
  if (const Ref<ActorPlayer> actor = view->model->Actor()) actor->IdleAtGangSelection(!isEditing || showsWeapon);
}

Task<> GangMenuPresenter::OpenIntroduction() {
  // The request for the mission isn't waited for, so the page opens whatever becomes of it.
  HomeRequestHelper::Request(IdMission::TargetViewGangProfile).Ignore();
  const ::GangData::Item& row = GangDataCatalog::I()->GetById(shown.gangid());
  co_await StaticLinkCatalog::I()->Open(IdStaticLink::UrlGangIntroduction, /*load=*/true,
                                        {{int64_t(row.id()), row.nameelement(), row.imageurladdition()}});
}

void GangMenuPresenter::EditCostume(bool isEditing) {
  view->presentation->SetActive(!isEditing);
  view->selection->SetActive(!isEditing);
  // This must be set before the camera is, since ShowWhatIsEdited asks this object whether the
  // editor is open.
  view->costumeEditor->SetActive(isEditing);
  view->turntable->Reset(/*turnsByItself=*/isEditing);
  if (isEditing) {
    view->costumeSelector->SetSelectedIndex(shown.costumeindex());
    // The editor opens on this tab, whichever was used last. ShowParts sets the camera too, so
    // only the other branch has to call ShowWhatIsEdited itself.
    ShowParts(PartsKind::Top);
  } else {
    ShowWhatIsEdited();
  }
}

// The player may fill more places than there are costumes yet.
void GangMenuPresenter::SelectCostume(int index) {
  while (shown.costume_size() <= index) AddDefaultCostume(shown);
  // With one costume so far, choosing index 3 has just added the defaults 1, 2 and 3, so the index
  // is valid here.
  shown.set_costumeindex(index);
  ShowParts(partsKind);
  ShowModel().EndWith(this).Ignore();
}

void GangMenuPresenter::ShowParts(PartsKind kind) {
  partsKind = kind;
  for (int i = 0; i < std::ssize(view->partsTabs); ++i) {
    if (view->partsTabs[i]) view->partsTabs[i]->Toggle(i == int(kind));
  }
  std::vector<const ::GangPartsData::Item*> rows;
  for (const auto& held : shown.parts()) {
    // Parts with a count of 0, and those that the table doesn't have any more, are not offered.
    const auto* row = held.count() > 0 ? GangPartsDataCatalog::I()->FindById(held.partid()) : nullptr;
    if (row && row->type() == int(kind)) rows.push_back(row);
  }
  std::ranges::stable_sort(rows, {}, &::GangPartsData::Item::display);
  const int64_t worn = shown.costume(shown.costumeindex()).partsid(int(kind));
  std::vector<CostumePart> parts;
  // Accessories alone get an entry for wearing none. Its id is 0, and it is marked when that place
  // of the costume is empty.
  if (kind == PartsKind::Accessory) parts.push_back({0, worn == 0});
  for (const auto* row : rows) parts.push_back({row->id(), row->id() == worn});
  view->partsList->SetRows(std::move(parts));
  ShowWhatIsEdited();
}

void GangMenuPresenter::Wear(int64_t partId) {
  // The part goes into the place of the open tab's kind, and the list offers parts of that kind
  // only. The change stays in `shown` until CloseEditor or Leave saves it.
  shown.mutable_costume(shown.costumeindex())->set_partsid(int(partsKind), partId);
  ShowParts(partsKind);
  ShowModel().EndWith(this).Ignore();
}

// Saves the costumes, and then shows the gang as the server has it.
Task<> GangMenuPresenter::CloseEditor() {
  co_await UserData::I()->Keep(SetCostume(shown));
  // The held record is unchanged after a refused save, so the edits disappear from the view in
  // that case.
  Select(RecordOf(shown.gangid()));
  // The same button closes the menu next, and a double tap must not do both.
  SitOutDoubleTap(view->closeButton->object->GetOrAdd<CanvasGroup>()).EndWith(this).Ignore();
}

Task<> GangMenuPresenter::Leave() {
  // The footer can end the menu while the editor is open, so its edits are saved here too. They go
  // before the main gang, because SetMainGang builds the character from the held record and would
  // otherwise show the old costume.
  if (view->costumeEditor->IsActive()) co_await UserData::I()->Keep(SetCostume(shown));
  if (chosenGangId != UserManager::I()->GetMainCharacter().id())
    co_await UserData::I()->Keep(SetMainGang(chosenGangId));
  SoundManager::I()->PlayBgmByCharacterAndDeliveryMode(0);
  co_await FinishClosing();
}

void GangMenuPresenter::OnPressBackKey() {
  // With the editor open, the first press only closes it, and a second one leaves the menu.
  if (view->costumeEditor->IsActive()) return WhileBusy(*view, CloseEditor());
  FooterView::ResetToggleByBackKey();
  WhileBusy(*view, Leave());
}

void GangMenuPresenter::OnFooterButtonOff(FooterButtonType type) {
  if (type == FooterButtonType::Gang) WhileBusy(*view, Leave());
}

}  // namespace Qel
