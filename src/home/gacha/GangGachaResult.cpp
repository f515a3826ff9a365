/*
 * Presents a drawn gang or costume: a film on the gang's stage, then the facts, then any dollars
 * given for duplicates. Show fills in the texts, waits for PlayFilm and then for `dismissal`.
 * Dismiss serves both phases through shared state: while `dismissal` is empty it can only skip the
 * film, and once Show has created it, it also ends the wait. The stage is kept in a member so that
 * Dismiss can reach it and OnDestroy can destroy it.
 */
#include "home/gacha/GangGachaResult.h"

#include "engine/fields/Fields.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/layout/LayoutElement.h"
#include "home/collection/GangSelectItem.h"
#include "home/gacha/GachaStage.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/user/UserManager.h"
#include "proto/enumeration.pb.h"
#include "proto/tables/Bgm.pb.h"
#include "proto/tables/GangData.pb.h"
#include "proto/tables/GangPartsData.pb.h"
#include "proto/tables/GangTeam.pb.h"
#include "tutorial/TutorialManager.h"
#include "ui/framework/dialogs/GetItemDialog.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"
#include "ui/framework/widgets/DoubleTap.h"

namespace Qel {
namespace {

const Registered<GangGachaResult> registered;

}  // namespace

::common::Character GangGachaResult::GangToShow(const ::Home::PlayGangGacha::Res& draw) {
  // When neither message is set, as can be in a draw of parts, the id reads as 0. An id without a
  // row in the catalog falls back to the player's main character.
  const int32_t gangId = draw.has_gang() ? draw.gang().gangoverwrite().gangid() : draw.gangoverlapping().gangid();
  const auto* gang = GangDataCatalog::I()->FindById(gangId);
  if (!gang) return UserManager::I()->GetMainCharacter();
  ::common::Character character;
  character.set_id(gangId);
  for (const int64_t id : GangDataExt::DefaultPartsIds(*gang)) character.mutable_costume()->add_partsid(id);
  return character;
}

void GangGachaResult::Fields(FieldVisitor& f) {
  f("backdrop", backdrop);
  f("facts", facts);
  f("titleText", titleText);
  f("aboutGang", aboutGang);
  f("teamText", teamText);
  f("teamLogo", teamLogo.image);
  f("typeText", typeText);
  f("typeImage", typeImage.image);
  f("musicText", musicText);
  f("artistImage", artistImage.image);
  f("newMark", newMark);
  f("partsList", partsList);
  f("tapButton", tapButton);
  f("closeButton", closeButton);
  f("getItemDialog", getItemDialog);
  // Lets Dismiss be called by its name too, besides by the two buttons.
  f.Function("Dismiss", &GangGachaResult::Dismiss);
}

void GangGachaResult::OnCreate() {
  for (const Ref<Button>& button : {tapButton, closeButton}) button->onClick.Add(this, &GangGachaResult::Dismiss);
}

// There is no stage if Load returned null, or if the screen goes before the load has finished.
void GangGachaResult::OnDestroy() {
  if (stage) Destroy(stage->object);
}

void GangGachaResult::Dismiss() {
  if (stage) stage->Skip();
  if (dismissal) dismissal->Set();
}

Task<> GangGachaResult::PlayFilm(::common::Character gang, SoundDefine::VoiceGroupId line) {
  stage = co_await GachaStage::Load(&Game::CharacterRecord::GangGachaResultObjectPath, std::move(gang)).EndWith(this);
  backdrop->SetActive(!stage);
  // Lifted before the test for a stage: returning first would leave the screen covered when there
  // is none.
  UIManager::I()->uiTransitionFade->End();
  if (!stage) co_return;
  // The voice starts first because Play ends only with the film.
  stage->Say(line);
  co_await stage->Play();
}

void GangGachaResult::ShowGang(const ::GangData::Item& gang) {
  const auto* team = GangTeamCatalog::I()->FindById(gang.teamid());
  // A closed team is treated like no team at all, so neither its name nor its logo is shown.
  const bool showsTeam = team && !team->closed();
  const auto* music = BgmCatalog::I()->FindById(gang.battlebgmid1());
  titleText->SetText(GangDataExt::Name(gang));
  teamText->SetText(showsTeam ? GangTeamExt::Name(*team) : "");
  teamLogo.Load(showsTeam ? GangTeamExt::LogoImagePath(*team) : "");
  typeText->SetText(GangTypeName(gang));
  typeImage.Load(GangTypeImagePath(gang));
  musicText->SetText(music ? fmt::format("♪ {}\n{}", music->title(), music->artist()) : "");
  artistImage.Load(music ? BgmExt::ImagePath(*music) : "");
}

// The lobby's own gang stays on the stage, whoever can wear them.
void GangGachaResult::ShowClothes(const ::Home::PlayGangGacha::Res::PatternParts& clothes) const {
  std::vector<CostumePart> parts;
  for (const auto& part : clothes.partseffect()) parts.push_back({part.partsid()});
  partsList->SetRows(std::move(parts));
  // Measured after SetRows, so that the layout follows the rows just set.
  partsList->object->Get<LayoutElement>()->SetPreferred({float(partsList->ContentLength(0)), LayoutElement::Unset});
  const auto* part =
      clothes.partseffect().empty() ? nullptr : GangPartsDataCatalog::I()->FindById(clothes.partseffect(0).partsid());
  // The first part alone decides whose name goes into the title. With no parts, or with a part or
  // gang that the catalogs don't have, the title stays empty.
  const auto* wearer = part ? GangDataCatalog::I()->FindById(part->gangid()) : nullptr;
  titleText->SetText(wearer ? TextOf(TextUIGacha::GANG_GACHA_RESULT_COSTUME, GangDataExt::Name(*wearer)) : "");
}

Task<> GangGachaResult::Show(GangGachaAnswer answer) {
  // `draw` refers into `answer`, which is taken by value and so lives as long as this coroutine.
  const ::Home::PlayGangGacha::Res& draw = answer.Body();
  const ::common::Character shown = GangToShow(draw);
  aboutGang->SetActive(!draw.has_parts());
  partsList->object->SetActive(draw.has_parts());
  newMark->SetActive(draw.has_gang());
  if (draw.has_parts()) {
    ShowClothes(draw.parts());
  } else {
    ShowGang(GangDataCatalog::I()->GetById(shown.id()));
  }
  facts->SetActive(false);
  co_await PlayFilm(shown, draw.has_parts() ? SoundDefine::VoiceGroupId::Menu_Costume_Gacha_Result
                                            : SoundDefine::VoiceGroupId::Menu_Gang_Gacha_Result);
  tapButton->object->SetActive(false);
  facts->SetActive(true);
  if (draw.has_parts())
    TutorialManager::PlayUnlessCleared(::enm::TUTORIAL_ID_HOME_GACHAGANGPARTS, TutorialTrigger::GangGachaParts);
  // The player may have pressed the back key twice to skip the film.
  co_await SitOutDoubleTap(facts->Get<CanvasGroup>()).EndWith(this);
  // Created only now, so that taps during the film or the wait above don't count as the player's
  // answer.
  co_await dismissal.emplace(this).Answer();

  // An unset message reads as 0, so a dialog appears only for a duplicate that paid something. An
  // effect of 500 opens one dialog once the facts are dismissed, and an effect of 0 opens none.
  if (draw.gangoverlapping().dollareffect() > 0)
    co_await getItemDialog->ShowGetDollarDialog(draw.gangoverlapping().dollareffect(),
                                                TextOf(TextUIGacha::GANG_GACHA_RESULT_GANG_OVERLAP_BONUS));
  if (draw.parts().dollareffect() > 0)
    co_await getItemDialog->ShowGetDollarDialog(draw.parts().dollareffect(),
                                                TextOf(TextUIGacha::GANG_GACHA_RESULT_COSTUME_OVERLAP_BONUS));
}

}  // namespace Qel
