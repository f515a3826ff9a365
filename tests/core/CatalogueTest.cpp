/*
 * Checks the character catalogue: which ids have a record, how asset paths are put together from
 * ids and part numbers, and what comes back for ids or kinds that don't exist. Some lookups answer
 * a wrong id with an empty text or null and others throw, and the tests hold each to its own way.
 */
#include "core/game/Character.h"
#include "core/game/Layers.h"
#include "engine/fields/Fields.h"
#include "tests/support/EngineTest.h"

namespace Qel::Game {
namespace {

TEST(CatalogueTest, EveryGangHasARecordAndNothingElseHas) {
  // The range starts below zero and includes the limit itself, so numbers without an enumerator
  // are tried too. Such a number has an empty name, and then neither a record nor a short name may
  // exist.
  for (int number = -1; number <= EnumLimit<CharacterId>; ++number) {
    const auto id = static_cast<CharacterId>(number);
    const bool isGang = id != CharacterId::Invalid && !NameOf(id).empty();
    EXPECT_EQ(Character::Master::GetRecordById(id) != nullptr, isGang) << number;
    EXPECT_EQ(Character::GetCharacterShortName(id).empty(), !isGang) << number;
  }
  EXPECT_EQ(Character::GetCharacterName(CharacterId::Voriv), "ch_501_dn");
  EXPECT_THROW(Character::GetCharacterName(CharacterId::Invalid), std::out_of_range);
}

TEST(CatalogueTest, PathsOfAGang) {
  const CharacterRecord& gang = Character::Master::At(CharacterId::Electra);
  EXPECT_EQ(gang.HomeActorPrefabPath(), "Actors/ch_001_gl/ch_001_gl01_home");
  EXPECT_EQ(gang.FxRootPath(), "Fx/fx_ch_gl_00/");
  EXPECT_EQ(gang.BattleResultMVPEventObjectPath(), "CameraEvent/ActorsEvent/ch_001_gl/ch_cam_cm_001_anim_win_top_gl01");
  EXPECT_EQ(gang.PortraitImagePath(), "UI/Chara/ui_Chara3D_001gl");
}

TEST(CatalogueTest, PathsOfParts) {
  // The numbers end up in the file name: 1 as gl01, 2 as tp002 and the last 1 as _01.
  EXPECT_EQ(Character::Parts::GetPath(CharacterId::Electra, 1, PartsKind::Top, 2, 1),
            "Actors/ch_001_gl/ch_tp/ch_001_gl01_tp002_01");
  // A default Character is Electra with accessory 0, which still gives a full path.
  EXPECT_EQ(Character().GetCurrentPartPath(PartsKind::Accessory), "Actors/ch_001_gl/ch_ex/ch_001_gl01_ex000_01");
  EXPECT_THROW(Character().GetCurrentPartPath(PartsKind::Max), std::out_of_range);
  // An unknown kind falls back to "hd" here, while the line above expects an exception for Max.
  EXPECT_EQ(Character::Parts::GetPartsKindShortName(static_cast<PartsKind>(-1)), "hd");
}

TEST(CatalogueTest, APictureShowsTheOutfitAndIsMissingForAStranger) {
  const Character first;
  EXPECT_EQ(first.WantedImagePath(), "UI/WantedBgAndCh/ui_WantedBgAndCh_001");
  // Outfit 2 adds _002_01 to the picture's name. The record's own path, tested above, has no such
  // ending.
  EXPECT_EQ(Character{.partsIds = {2}}.PortraitImagePath(), "UI/Chara/ui_Chara3D_001gl_002_01");
  EXPECT_EQ(Character{.characterId = CharacterId::Invalid}.FaceIconImagePath(), "");
}

TEST(CatalogueTest, ContentCanNameLayersAndGangs) {
  EXPECT_EQ(Layers::Named("Object Client"), LayerObjectClient);
  Character look;
  // Content gives the enum by its name, so renaming an enumerator breaks the content that uses it.
  EXPECT_TRUE(FromJson(Json::Parse(R"({"characterId": "Voriv"})"), look, "look"));
  EXPECT_EQ(look.characterId, CharacterId::Voriv);
}

}  // namespace
}  // namespace Qel::Game
