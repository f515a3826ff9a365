/*
 * Holds the fixed roster of gangs and derives their asset paths from it. Each path method passes a
 * pattern to Fill, which puts in the gang's name, short name or id, so a new gang needs only a row
 * in the table and assets that are named to match. The roster's lookups search that table by id
 * and hand out pointers, references or a span into it, never copies.
 */
#include "core/game/CharacterRecord.h"

#include <algorithm>
#include <stdexcept>

#include <fmt/format.h>

namespace Qel::Game {
namespace {

using Id = CharacterId;
using Team = CharacterTeam;

// The row order is what Records() exposes, so moving a row changes the order on screen. Ids must
// be unique, as a lookup stops at the first match. A row that leaves out the last field has weapon
// parts; here only Diesel's says otherwise.
constexpr CharacterRecord Roster[] = {
    {Id::Electra, "gl", "エレクトラ", Team::Junk},
    {Id::Diesel, "ds", "ディーゼル", Team::Junk, false},
    {Id::Anti, "an", "アンチ", Team::Junk},
    {Id::Judgement, "pm", "ジャッジメント", Team::Koumuin},
    {Id::Arisa, "sg", "アリサ", Team::Japan},
    {Id::RadiviVazur, "fh", "ラディヴィ＆ヴァズール", Team::Japan},
    {Id::MajesticRose, "mr", "マジェスティックローズ", Team::Koumuin},
    {Id::Mikado, "cb", "ミカド", Team::Japan},
    {Id::MarvelousHot, "nt", "マーベラスホット", Team::Koumuin},
    {Id::Nemo, "nm", "ネモ", Team::Mafia},
    {Id::Emma, "em", "エマ", Team::Mafia},
    {Id::Rozaz, "vl", "ロザズ", Team::Rozaz},
    {Id::Voriv, "dn", "ヴォリヴ", Team::Dmc},
};

// A pattern may use any of the three fields and repeat them. It is parsed at run time, so a
// misspelt field compiles and throws fmt::format_error when the path is asked for.
std::string Fill(const CharacterRecord& gang, std::string_view pattern) {
  return fmt::format(fmt::runtime(pattern), fmt::arg("name", gang.CharacterName()), fmt::arg("code", gang.shortName),
                     fmt::arg("id", fmt::format("{:03}", static_cast<int>(gang.characterId))));
}

}  // namespace

std::string CharacterRecord::CharacterName() const {
  // The id is padded to three digits: Electra gives "ch_001_gl" and Voriv "ch_501_dn". Most paths
  // are built on this name, so changing a short name moves nearly all of a gang's assets.
  return fmt::format("ch_{:03}_{}", static_cast<int>(characterId), shortName);
}

std::string CharacterRecord::BattleActorPrefabPath() const { return Fill(*this, "Actors/{name}/{name}01"); }
std::string CharacterRecord::HomeActorPrefabPath() const { return Fill(*this, "Actors/{name}/{name}01_home"); }
std::string CharacterRecord::ActionSettingsPath() const { return Fill(*this, "Actors/{name}/{name}_ActionSettings"); }
std::string CharacterRecord::VoiceSettingsPath() const { return Fill(*this, "Actors/{name}/{name}_VoiceSettings"); }
std::string CharacterRecord::HomeSettingsPath() const { return Fill(*this, "Actors/{name}/{name}_HomeSettings"); }
std::string CharacterRecord::UIEventSettingsPath() const { return Fill(*this, "Actors/{name}/{name}_UIEventSettings"); }

std::string CharacterRecord::FxRootPath() const { return Fill(*this, "Fx/fx_ch_{code}_00/"); }
std::string CharacterRecord::SeRootPath() const { return Fill(*this, "Sound/SE/Actors/{name}/"); }
std::string CharacterRecord::VoiceBattleRootPath() const { return Fill(*this, "Sound/VOICE/Actors/{name}_battle/"); }
std::string CharacterRecord::VoiceHomeRootPath() const { return Fill(*this, "Sound/VOICE/Actors/{name}_home/"); }

std::string CharacterRecord::SpecialSkillEventObjectPath() const {
  return Fill(*this, "CameraEvent/ActorsEvent/{name}/{name}_EventSpecialSkill");
}
std::string CharacterRecord::SpecialSkillEventCutInCameraObjectPath() const {
  return Fill(*this, "CameraEvent/ActorsEvent/{name}/{name}_EventSpecialSkill_CutIn_Camera");
}
std::string CharacterRecord::SpecialSkillEventCutInUIObjectPath() const {
  return Fill(*this, "CameraEvent/ActorsEvent/{name}/{name}_EventSpecialSkill_CutIn_UI");
}
std::string CharacterRecord::BattleResultMVPEventObjectPath() const {
  // For Electra the file is "ch_cam_cm_001_anim_win_top_gl01", in the folder "ch_001_gl".
  return Fill(*this, "CameraEvent/ActorsEvent/{name}/ch_cam_cm_{id}_anim_win_top_{code}01");
}
std::string CharacterRecord::GangGachaResultObjectPath() const {
  return Fill(*this, "CameraEvent/ActorsEvent/{name}/ev_cam_cm_home_gang_result_{code}01_A");
}
std::string CharacterRecord::BulletGachaEventObjectPath() const {
  return Fill(*this, "CameraEvent/ActorsEvent/{name}/ev_cam_cm_home_Barrett_get_{code}01_A");
}
std::string CharacterRecord::BulletGachaEventCutInCameraObjectPath() const {
  return Fill(*this, "CameraEvent/ActorsEvent/{name}/ev_cm_home_Barrett_get_{code}01_BC_CutIn_Camera");
}
// All gangs share this one object, so it needs no record and is static.
std::string CharacterRecord::BulletGachaEventCutInUIObjectPath() {
  return "CameraEvent/HomeEvent/ev_cm_home_Barrett_get_all_BC_CutIn_UI";
}

// The circle icon is named by id alone, "ui_Chara3D_Circle_001", while the portrait adds the short
// name, "ui_Chara3D_001gl". Character appends the outfit to these, so they must stay without an
// extension.
std::string CharacterRecord::FaceIconImagePath() const { return Fill(*this, "UI/Chara/ui_Chara3D_Circle_{id}"); }
std::string CharacterRecord::PortraitImagePath() const { return Fill(*this, "UI/Chara/ui_Chara3D_{id}{code}"); }
std::string CharacterRecord::GangActionIconImagePath() const {
  return Fill(*this, "UI/GangActionIcon/ui_GangActionIcon_{id}");
}
std::string CharacterRecord::WantedImagePath() const { return Fill(*this, "UI/WantedBgAndCh/ui_WantedBgAndCh_{id}"); }

std::span<const CharacterRecord> CharacterRoster::Records() { return Roster; }

const CharacterRecord* CharacterRoster::GetRecordById(CharacterId id) {
  // A linear search, since the rows aren't sorted by id. The result points into the static table
  // and stays valid for the whole run.
  const auto found = std::ranges::find(Roster, id, &CharacterRecord::characterId);
  return found == std::end(Roster) ? nullptr : found;
}

// For callers that can't go on without a gang; those that can handle a missing one use
// GetRecordById.
const CharacterRecord& CharacterRoster::At(CharacterId id) {
  const CharacterRecord* record = GetRecordById(id);
  if (!record) throw std::out_of_range(fmt::format("there is no gang {}", static_cast<int>(id)));
  return *record;
}

}  // namespace Qel::Game
