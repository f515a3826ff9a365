#pragma once

#include <optional>

#include "minigame/MiniGameBody.h"
#include "minigame/MinigameGCPieces.h"
#include "shell/storage/LocalSaveData.h"

namespace Qel {

class MinigameGCPlayer;
class Routine;
class RectTransform;

// The five best scores of this device.
struct MinigameGCRankingSaveData : LocalSaveData<MinigameGCRankingSaveData> {
  static constexpr std::string_view SaveDataKey = "MinigameGCRanking";
  void Fields(FieldVisitor& f);

  // Returns the place that the score takes, from 0, or nothing if it is not among the best. An equal one stays above
  // it.
  std::optional<size_t> Enter(int score);

  std::array<int32_t, 5> ranks{};
};

// The game "GangConnection": a run over the roofs, which lie anew each time. A jumps, B flies ahead for a moment.
// Coins, rivals and seconds score, and a fall ends it. Nothing is created while it plays: the pieces are used again.
class MinigameGC final : public MiniGameBase {
 public:
  static constexpr int StepOrder = -1;  // before the layers that move with the land

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  void LateStep() override;

  void ContactItem(const MinigameGCPlayer& by, MinigameGCScoreItem& item) const;
  void ContactEnemy(const MinigameGCPlayer& by, MinigameGCEnemy& enemy) const;

  const std::vector<AssetRef<Sprite>>& Numbers() const { return imageNumbers; }
  Vec2 ScrollPos() const { return {0, landOffset}; }
  // How far the land moves in this frame.
  Vec2 ScrollDist() const { return scrollDist; }

 private:
  void OnStart() override;

  // The course of the game, again and again.
  Routine Play();
  Routine ShowTitle();
  Routine EnterGame();
  Routine RunGame();
  Routine ShowGameOver();
  Routine ShowRanking();
  Routine WaitForPress(float atLeast, float atMost);
  void ResetGame();
  void EnterRanking();
  void AddScore(int points) const { score->SetValue(score->Value() + points); }

  void Scroll();
  void RecycleRoads();
  void ExtendRoad();
  void RecyclePosts();
  void HidePassedPieces() const;
  void RollEvent();
  // The piece that lies under the whole block around x.
  Ref<MinigameGCRoad> RoadUnder(float x) const;
  size_t NextRoad(size_t index) const { return (index + 1) % roads.size(); }

  std::vector<AssetRef<Sprite>> imageNumbers;
  Ref<SceneObject> header;
  Ref<MinigameGCNumber> hiscore;
  Ref<MinigameGCNumber> score;
  Ref<RectTransform> rectTitle;
  Ref<SceneObject> pushStart;
  Ref<SceneObject> gameOver;
  Ref<SceneObject> ranking;
  std::array<Ref<MinigameGCNumber>, 5> rankingScore;
  Ref<MinigameGCPlayer> player;
  Ref<RectTransform> playerDeadRect;
  Vec2 initPlayerPos{-176, 120};

  // The road is measured in blocks. Its pieces and the posts along it are rings: the leftmost goes to the right end.
  std::vector<Ref<MinigameGCRoad>> roads;
  std::vector<Ref<RectTransform>> roadPosts;
  float blockSize = 64;
  float roadBaseY = 120;
  float postDistance = 192;
  float landLoopPos = -128;  // what is left of it has passed
  float initialRoadPosX = -256;
  int initialRoadBlockCount = 47;
  float initialRoadPostPosX = 128;
  int minRoadBlockCount = 4;
  int maxRoadBlockCount = 26;
  int minRoadDistanceXBlockCount = 3;
  int maxRoadDistanceXBlockCount = 6;

  // What appears on it: one event each block, by these weights.
  std::vector<Ref<MinigameGCScoreItem>> coins;
  std::vector<Ref<MinigameGCEnemy>> enemys;
  float eventBeginScrollDist = 2000;
  float eventSpawnX = 768;
  int eventProbabilityNothing = 65;
  int eventProbabilityEnemy = 15;
  int eventProbabilityCoin = 10;
  int eventProbabilityEnemyAndCoin = 10;
  int maxCoinYBlockCount = 2;

  // Units a second.
  float maxScrollSpeed = 100;
  float boostScrollSpeed = 100;  // on top
  float scrollAccel = 20;
  float scrollBrake = 600;

  MinigameGCRankingSaveData saveData;
  std::vector<Ref<Tweener>> titleTweener;
  bool isScrolling = false;
  float scrollSpeed = 0;
  Vec2 scrollDist;
  float landOffset = 0;
  size_t mostLeftRoadIndex = 0;
  size_t mostLeftPostIndex = 0;
  bool isEventBegin = false;
  float eventScrollDist = 0;
};

}  // namespace Qel
