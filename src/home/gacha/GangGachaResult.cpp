#include "home/gacha/GangGachaResult.h"

#include "actor/ActorPlayer.h"
#include "audio/CharacterVoicePlayer.h"
#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "home/collection/GangSelectItem.h"
#include "home/stage/ModelView.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/user/UserManager.h"
#include "proto/tables/GangData.pb.h"
#include "proto/tables/GangTeam.pb.h"
#include "ui/framework/dialogs/GetItemDialog.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

const Registered<GangGachaResult> registered;

}  // namespace

::common::Character GangGachaResult::GangToShow(const ::Home::PlayGangGacha::Res& draw) {
  const int32_t gangId = draw.has_gang() ? draw.gang().gangoverwrite().gangid() : draw.gangoverlapping().gangid();
  const auto* gang = GangDataCatalog::I()->FindById(gangId);
  if (!gang) return UserManager::I()->GetMainCharacter();
  ::common::Character character;
  character.set_id(gangId);
  for (const int64_t id : GangDataExt::DefaultPartsIds(*gang)) character.mutable_costume()->add_partsid(id);
  return character;
}

void GangGachaResult::Fields(FieldVisitor& f) {
  f("model", model);
  f("nameText", nameText);
  f("teamText", teamText);
  f("newMark", newMark);
  f("partsList", partsList);
  f("closeButton", closeButton);
  f("getItemDialog", getItemDialog);
  f.Function("Dismiss", &GangGachaResult::Dismiss);
}

void GangGachaResult::OnCreate() { closeButton->onClick.Add(this, &GangGachaResult::Dismiss); }

void GangGachaResult::Dismiss() {
  if (dismissal) dismissal->Set();
}

Task<> GangGachaResult::Show(GangGachaAnswer answer) {
  const ::Home::PlayGangGacha::Res& draw = answer.Body();
  const ::common::Character shown = GangToShow(draw);
  const ::GangData::Item& gang = GangDataCatalog::I()->GetById(shown.id());
  const auto* team = GangTeamCatalog::I()->FindById(gang.teamid());
  nameText->SetText(GangDataExt::Name(gang));
  teamText->SetText(team && !team->closed() ? GangTeamExt::Name(*team) : "");
  newMark->SetActive(draw.has_gang());
  std::vector<CostumePart> parts;
  for (const auto& part : draw.parts().partseffect()) parts.push_back({part.partsid()});
  partsList->object->SetActive(!parts.empty());
  partsList->SetRows(std::move(parts));
  co_await model->Show(shown);
  UIManager::I()->uiTransitionFade->End();
  if (const Ref<ActorPlayer> actor = model->Actor()) {
    actor->IdleAtGangSelection(/*withWeapon=*/true);
    if (const auto voice = actor->object->Get<CharacterVoicePlayer>())
      voice->Play(draw.has_parts() ? SoundDefine::VoiceGroupId::Menu_Costume_Gacha_Result
                                   : SoundDefine::VoiceGroupId::Menu_Gang_Gacha_Result);
  }
  co_await dismissal.emplace(this).Answer();

  if (draw.gangoverlapping().dollareffect() > 0)
    co_await getItemDialog->ShowGetDollarDialog(draw.gangoverlapping().dollareffect(),
                                                TextOf(TextUIGacha::GANG_GACHA_RESULT_GANG_OVERLAP_BONUS));
  if (draw.parts().dollareffect() > 0)
    co_await getItemDialog->ShowGetDollarDialog(draw.parts().dollareffect(),
                                                TextOf(TextUIGacha::GANG_GACHA_RESULT_COSTUME_OVERLAP_BONUS));
}

}  // namespace Qel
