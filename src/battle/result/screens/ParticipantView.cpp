#include "battle/result/screens/ParticipantView.h"

#include "battle/hud/deck/BulletIcon.h"
#include "battle/result/Ranking.h"
#include "core/game/Character.h"
#include "engine/fields/Fields.h"
#include "engine/format/Format.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/tables/BattleRank.pb.h"

namespace Qel {
namespace {

const Registered<ParticipantView> participantViewClass;

void WriteIfThere(const Ref<Text>& text, const std::string& value) {
  if (text) text->SetText(value);
}

void LoadIfThere(PictureSlot& slot, std::string path) {
  if (slot.image) slot.Load(std::move(path));
}

std::string WithSeparators(int64_t amount) { return FormatValue(amount, "#,0"); }

}  // namespace

void ParticipantView::Fields(FieldVisitor& f) {
  f("matePlate", matePlate);
  f("textPlayerName", textPlayerName);
  f("imageFaceIcon", imageFaceIcon.image);
  f("imagePortrait", imagePortrait.image);
  f("imageBattleRank", imageBattleRank.image);
  f("bulletIcons", bulletIcons);
  f("textRanking", textRanking);
  f("textFinalGetGold", textFinalGetGold);
  f("textMaxGetGold", textMaxGetGold);
  f("textTotalKillNum", textTotalKillNum);
  f("imageFirstRankNumber", imageFirstRankNumber);
  f("objectStatusGetGold", objectStatusGetGold);
  f("objectStatusDown", objectStatusDown);
}

void ParticipantView::ShowUser(const Battle::UserData& user) {
  WriteIfThere(textPlayerName, user.name);
  const auto& look = user.characterCustomData;
  LoadIfThere(imageFaceIcon, look ? look->FaceIconImagePath() : "");
  LoadIfThere(imagePortrait, look ? look->PortraitImagePath() : "");

  const auto* rank = BattleRankCatalog::I()->FindById(user.battleRankId);
  LoadIfThere(imageBattleRank, rank ? BattleRankExt::ImageFilePath(*rank, /*isSmall=*/true) : "");
  for (size_t slot = 0; slot < bulletIcons.size(); ++slot) {
    const auto valueOf = [slot](const std::vector<int32_t>& values) { return slot < values.size() ? values[slot] : 0; };
    bulletIcons[slot]->Setup(valueOf(user.cardIds), valueOf(user.cardLevels), valueOf(user.cardLimitBreakCounts));
  }
}

void ParticipantView::ShowResult(const Battle::UserContext& context) {
  ShowUser(context.userData);
  const Packet::PlayerResult& result = context.result;
  WriteIfThere(textRanking, Ranking::HasPlace(result) ? std::to_string(result.rank) : "--");
  WriteIfThere(textFinalGetGold, WithSeparators(result.gold));
  WriteIfThere(textMaxGetGold, WithSeparators(result.highestGold));
  WriteIfThere(textTotalKillNum, std::to_string(result.killNum));
  Show(imageFirstRankNumber, result.rank == Ranking::ResultMvpRank);
  Show(objectStatusGetGold, !result.isDead);
  Show(objectStatusDown, result.isDead);
}

}  // namespace Qel
