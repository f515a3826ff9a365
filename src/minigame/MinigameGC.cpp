/*
 * Runs a side-scrolling game in rounds, from the title to the ranking, on a land made of reused
 * pieces. The routine started in OnStart sets the phase, while the steps move the land: FrameStep
 * works out the frame's scroll distance and passes the buttons to the player, then LateStep puts
 * passed pieces away and lays new ones. The two sides meet in `isScrolling`, which EnterGame sets
 * and RunGame clears once the player is dead. The ring indices name the leftmost road and post,
 * and everything that walks the rings starts from them.
 */
#include "minigame/MinigameGC.h"

#include <numeric>

#include "engine/base/Random.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/scene/Routine.h"
#include "engine/ui/layout/RectTransform.h"
#include "engine/ui/tween/Tweener.h"
#include "minigame/MinigameGCPlayer.h"
#include "render/movers/AcGameUtility.h"

namespace Qel {
namespace {

const Registered<MinigameGC> registered;

constexpr float LoweredLand = -500;  // where the land waits for a game to begin
constexpr float LandRate = 4;
constexpr float TitleOutside = 600;
// The groups of the title's tweens: one brings it in, the other takes it out.
enum TitleTween { ComesIn = 1, Leaves = 2 };

Vec2 PositionOf(const Component& piece) { return RectTransform::Of(*piece.object).AnchoredPosition(); }

void SetPosition(const Component& piece, Vec2 position) {
  RectTransform::Of(*piece.object).SetAnchoredPosition(position);
}

void SetX(const Component& piece, float x) { SetPosition(piece, {x, PositionOf(piece).y}); }

// Takes the first hidden piece of the pool, if one is left.
template <class T>
void Spawn(const std::vector<Ref<T>>& pool, Vec2 position) {
  // With no hidden piece left nothing appears, so the size of a pool limits how many show at once.
  const auto piece = std::ranges::find_if(pool, [](const Ref<T>& one) { return !one->object->IsActiveSelf(); });
  if (piece == pool.end()) return;
  (*piece)->object->SetActive(true);
  (*piece)->ResetGame();
  SetPosition(**piece, position);
}

}  // namespace

void MinigameGCRankingSaveData::Fields(FieldVisitor& f) {
  f("rank1", ranks[0]);
  f("rank2", ranks[1]);
  f("rank3", ranks[2]);
  f("rank4", ranks[3]);
  f("rank5", ranks[4]);
}

std::optional<size_t> MinigameGCRankingSaveData::Enter(int score) {
  // The ranks stay sorted from high to low. With 50, 40, 30, 20, 10 a score of 30 takes place 3,
  // which gives 50, 40, 30, 30, 20, and the 10 drops out. A 0 never enters, even into an empty
  // table.
  const auto place = std::ranges::find_if(ranks, [score](int ranked) { return ranked < score; });
  if (place == ranks.end()) return {};
  std::shift_right(place, ranks.end(), 1);
  *place = score;
  return place - ranks.begin();
}

void MinigameGC::Fields(FieldVisitor& f) {
  f("imageNumbers", imageNumbers);
  f("header", header);
  f("hiscore", hiscore);
  f("score", score);
  f("rectTitle", rectTitle);
  f("pushStart", pushStart);
  f("gameOver", gameOver);
  f("ranking", ranking);
  f("rankingScore", rankingScore);
  f("player", player);
  f("playerDeadRect", playerDeadRect);
  f("initPlayerPos", initPlayerPos);
  f("roads", roads);
  f("roadPosts", roadPosts);
  f("blockSize", blockSize);
  f("roadBaseY", roadBaseY);
  f("postDistance", postDistance);
  f("landLoopPos", landLoopPos);
  f("initialRoadPosX", initialRoadPosX);
  f("initialRoadBlockCount", initialRoadBlockCount);
  f("initialRoadPostPosX", initialRoadPostPosX);
  f("minRoadBlockCount", minRoadBlockCount);
  f("maxRoadBlockCount", maxRoadBlockCount);
  f("minRoadDistanceXBlockCount", minRoadDistanceXBlockCount);
  f("maxRoadDistanceXBlockCount", maxRoadDistanceXBlockCount);
  f("coins", coins);
  f("enemys", enemys);
  f("eventBeginScrollDist", eventBeginScrollDist);
  f("eventSpawnX", eventSpawnX);
  f("eventProbabilityNothing", eventProbabilityNothing);
  f("eventProbabilityEnemy", eventProbabilityEnemy);
  f("eventProbabilityCoin", eventProbabilityCoin);
  f("eventProbabilityEnemyAndCoin", eventProbabilityEnemyAndCoin);
  f("maxCoinYBlockCount", maxCoinYBlockCount);
  f("maxScrollSpeed", maxScrollSpeed);
  f("boostScrollSpeed", boostScrollSpeed);
  f("scrollAccel", scrollAccel);
  f("scrollBrake", scrollBrake);
}

void MinigameGC::OnStart() {
  titleTweener = rectTitle->object->GetAll<Tweener>();
  saveData = MinigameGCRankingSaveData::Load();
  hiscore->SetValue(saveData.ranks[0]);
  for (size_t i = 0; i < rankingScore.size(); ++i) rankingScore[i]->SetValue(saveData.ranks[i]);
  Run(Play(), WhileInactive::Pause).Ignore();
}

Routine MinigameGC::Play() {
  // Each round, the first included, starts from ResetGame, so no phase has to tidy up for the
  // next.
  for (;;) {
    ResetGame();
    co_yield Yield::Seconds{1};
    co_yield ShowTitle();
    co_yield EnterGame();
    co_yield RunGame();
    co_yield ShowGameOver();
    co_yield ShowRanking();
  }
}

void MinigameGC::ResetGame() {
  for (const auto& road : roads) road->object->SetActive(false);
  // Piece 0 is the only road shown and becomes the leftmost; ExtendRoad lays the others behind it
  // once the land scrolls.
  mostLeftRoadIndex = 0;
  SetPosition(*roads[0], {initialRoadPosX, roadBaseY});
  roads[0]->SetLength(blockSize * float(initialRoadBlockCount));
  roads[0]->object->SetActive(true);
  mostLeftPostIndex = 0;
  // Laid out from left to right in ring order, as RecyclePosts expects with index 0 leftmost.
  for (size_t i = 0; i < roadPosts.size(); ++i) SetX(*roadPosts[i], initialRoadPostPosX + postDistance * float(i));

  for (const auto& sign : {pushStart, gameOver, header, playerDeadRect->object}) sign->SetActive(false);
  for (const auto& coin : coins) coin->object->SetActive(false);
  for (const auto& enemy : enemys) enemy->object->SetActive(false);
  SetX(*rectTitle, TitleOutside);
  score->SetValue(0);
  player->ResetGame();
  SetPosition(*player, initPlayerPos);
  player->object->SetActive(false);

  landOffset = LoweredLand;
  scrollSpeed = 0;
  isEventBegin = false;
  eventScrollDist = 0;
}

Routine MinigameGC::ShowTitle() {
  AcGameUtility::PlayTweenListGroupBeginning(titleTweener, /*forward=*/true, ComesIn);
  co_yield Yield::Until{[this] { return !AcGameUtility::IsPlayingTweenListGroup(titleTweener, ComesIn); }};
  pushStart->SetActive(true);
  // Waits for a button to be let go rather than pressed, so the press that starts the game isn't
  // itself carried into the run as a jump or boost.
  co_yield Yield::Until{[this] { return body->IsAnyOffTrig(); }};
  pushStart->SetActive(false);
  AcGameUtility::PlayTweenListGroupBeginning(titleTweener, /*forward=*/true, Leaves);
}

Routine MinigameGC::EnterGame() {
  isScrolling = true;
  // The player appears only once the land is at full speed and within 1 unit of its place. With
  // the default values the speed alone takes 100 / 20 = 5 seconds.
  while (scrollSpeed < maxScrollSpeed || std::abs(landOffset) > 1) {
    landOffset = AcGameUtility::CalcInterpolation(landOffset, 0, LandRate, Time::Delta());
    co_yield Yield::Frame{};
  }
  // The loop stops up to 1 unit short, so the rest is closed here.
  landOffset = 0;
  player->object->SetActive(true);
  header->SetActive(true);
}

Routine MinigameGC::RunGame() {
  for (float seconds = 0; !player->isDead; seconds += Time::Delta()) {
    if (seconds > 1) {
      // One point for each whole second, with the fraction carried over: 1.02 seconds give 1 point
      // and leave 0.02. A long frame that brings it to 2.5 gives 2 points.
      AddScore(int(seconds));
      seconds -= std::floor(seconds);
    }
    co_yield Yield::Frame{};
  }
  // Stops the land for the phases that follow; LateStep then leaves the pieces where they are.
  isScrolling = false;
}

Routine MinigameGC::ShowGameOver() {
  player->object->SetActive(false);
  SetPosition(*playerDeadRect, PositionOf(*player));
  playerDeadRect->object->SetActive(true);
  co_yield Yield::Seconds{2};
  gameOver->SetActive(true);
  co_yield WaitForPress(1, 3);
}

Routine MinigameGC::ShowRanking() {
  gameOver->SetActive(false);
  ranking->SetActive(true);
  EnterRanking();
  co_yield WaitForPress(3, 10);
  ranking->SetActive(false);
}

// Presses during the first `atLeast` seconds don't count, so a button still being worked from the
// run can't skip the screen. With 3 and 10, a press counts from 3 seconds on, and after 10 it goes
// on by itself.
Routine MinigameGC::WaitForPress(float atLeast, float atMost) {
  co_yield Yield::Seconds{atLeast};
  co_yield Yield::Until{[this, left = atMost - atLeast]() mutable {
    left -= Time::Delta();
    return left <= 0 || body->IsAnyOnTrig();
  }};
}

void MinigameGC::EnterRanking() {
  hiscore->SetValue(std::max(hiscore->Value(), score->Value()));
  for (const auto& row : rankingScore) {
    // Puts back the row that was animated in an earlier round.
    row->object->Get<Tweener>()->Sample(0);
    row->object->Get<Tweener>()->Stop();
  }
  const std::optional<size_t> place = saveData.Enter(score->Value());
  // A score that takes no place changes neither the file nor the rows.
  if (!place) return;
  saveData.Save();
  // The rows above the new place are unchanged; from there down each has moved by one.
  for (size_t i = *place; i < rankingScore.size(); ++i) rankingScore[i]->SetValue(saveData.ranks[i]);
  rankingScore[*place]->object->Get<Tweener>()->PlayFromBeginning();
}

void MinigameGC::ContactItem(const MinigameGCPlayer& by, MinigameGCScoreItem& item) const {
  // A player who is already dead scores nothing, nor does an item that can no longer be taken.
  if (by.isDead || !item.CanGet()) return;
  item.Get();
  AddScore(item.Score());
}

void MinigameGC::ContactEnemy(const MinigameGCPlayer& by, MinigameGCEnemy& enemy) const {
  if (by.isDead || enemy.IsDead()) return;
  enemy.Dead();
  AddScore(enemy.Score());
}

void MinigameGC::FrameStep() {
  // Cleared first, so that ScrollDist gives 0 rather than the last distance once scrolling stops.
  scrollDist = {};
  if (isScrolling) Scroll();
  player->isPressJump = body->IsKeyPress(MiniGame::A);
  player->isPressBoost = body->IsKeyPress(MiniGame::B);
}

void MinigameGC::Scroll() {
  const float delta = Time::Delta();
  if (player->isBoost) {
    // A boost works at once, while its end is braked. With the default values the speed jumps to
    // 200, then falls back to 100 at 600 a second, in about 0.17 seconds.
    scrollSpeed = maxScrollSpeed + boostScrollSpeed;
  } else {
    const float rate = scrollSpeed < maxScrollSpeed ? scrollAccel : scrollBrake;
    scrollSpeed = MoveTowards(scrollSpeed, maxScrollSpeed, rate * delta);
  }
  // The land moves left, so this is negative, while the distance counted for events grows.
  scrollDist = {-scrollSpeed * delta, 0};
  eventScrollDist += scrollSpeed * delta;
}

void MinigameGC::LateStep() {
  if (!isScrolling) return;
  // The order matters: RecycleRoads frees the pieces that ExtendRoad lays again, and RecyclePosts
  // and RollEvent need the finished road to find its gaps.
  RecycleRoads();
  ExtendRoad();
  RecyclePosts();
  HidePassedPieces();
  RollEvent();
}

void MinigameGC::RecycleRoads() {
  // The test for an active piece ends the loop when all have passed; without it the ring would be
  // walked forever.
  while (roads[mostLeftRoadIndex]->object->IsActiveSelf() && roads[mostLeftRoadIndex]->RightPos() < landLoopPos) {
    roads[mostLeftRoadIndex]->object->SetActive(false);
    mostLeftRoadIndex = NextRoad(mostLeftRoadIndex);
  }
}

void MinigameGC::ExtendRoad() {
  // Far enough to the right for the posts and three more distances: with 5 posts and the default
  // values, -128 + 192 * 8 = 1408.
  const float wanted = landLoopPos + postDistance * float(roadPosts.size() + 3);
  const auto blocks = [this](int least, int most) {
    // The upper bound of Range is exclusive, hence the 1 that lets `most` be drawn too.
    return blockSize * float(Random::Shared().Range(least, most + 1));
  };
  float end = 0;
  size_t index = mostLeftRoadIndex;
  // Walks the ring from the left. Pieces that show only move `end` along; hidden ones are laid
  // behind it, after a random gap, until the road is long enough or the ring is used up.
  do {
    MinigameGCRoad& road = *roads[index];
    if (!road.object->IsActiveSelf()) {
      if (end >= wanted) return;
      SetX(road, end + blocks(minRoadDistanceXBlockCount, maxRoadDistanceXBlockCount));
      road.SetLength(blocks(minRoadBlockCount, maxRoadBlockCount));
      road.object->SetActive(true);
    }
    end = road.RightPos();
    index = NextRoad(index);
  } while (index != mostLeftRoadIndex);
}

void MinigameGC::RecyclePosts() {
  while (PositionOf(*roadPosts[mostLeftPostIndex]).x < landLoopPos) {
    const RectTransform& post = *roadPosts[mostLeftPostIndex];
    // The piece before the leftmost in the ring is the rightmost: with index 0 of 5 that is 4.
    const RectTransform& last = *roadPosts[(mostLeftPostIndex + roadPosts.size() - 1) % roadPosts.size()];
    float x = PositionOf(last).x + postDistance;
    // None stands over a gap.
    size_t index = mostLeftRoadIndex;
    // Looks for the first road that reaches beyond the right edge of the post. The break ends the
    // search after one full round.
    while (roads[index]->object->IsActiveSelf() && roads[index]->RightPos() < x + post.Size().x) {
      index = NextRoad(index);
      if (index == mostLeftRoadIndex) break;
    }
    // That road starts to the right of x, so a gap lies there, and the post moves one block into
    // the road: with its left end at 800, to 864.
    if (roads[index]->object->IsActiveSelf() && roads[index]->LeftPos() > x) x = roads[index]->LeftPos() + blockSize;
    SetX(post, x);
    // The post just moved is now the last, and the next one is the leftmost.
    mostLeftPostIndex = (mostLeftPostIndex + 1) % roadPosts.size();
  }
}

void MinigameGC::HidePassedPieces() const {
  const auto hidePassed = [this](const auto& pool) {
    for (const auto& piece : pool) {
      // Hiding a piece also returns it to its pool, where Spawn takes it up again.
      if (PositionOf(*piece).x < landLoopPos) piece->object->SetActive(false);
    }
  };
  hidePassed(enemys);
  hidePassed(coins);
}

void MinigameGC::RollEvent() {
  if (!isEventBegin) {
    isEventBegin = eventScrollDist >= eventBeginScrollDist;
    // What goes beyond the starting distance counts toward the first event.
    if (isEventBegin) eventScrollDist -= eventBeginScrollDist;
    return;
  }
  if (eventScrollDist <= blockSize) return;
  // Makes up for the part of a block scrolled too far: after 70 units with blocks of 64, the event
  // lies 6 to the left, at 762 rather than 768.
  const float x = eventSpawnX - std::fmod(std::exchange(eventScrollDist, 0), blockSize);

  enum Event { Nothing, Enemy, Coin, EnemyAndCoin };
  const std::array weights{eventProbabilityNothing, eventProbabilityEnemy, eventProbabilityCoin,
                           eventProbabilityEnemyAndCoin};
  // Each weight takes its share of the draw. With 65, 15, 10, 10, a draw of 82 leaves 17 after the
  // first and 2 after the second, which is below 10 and so gives Coin.
  int draw = Random::Shared().Range(0, std::reduce(weights.begin(), weights.end()));
  int event = Nothing;
  while (event < EnemyAndCoin && draw >= weights[event]) draw -= weights[event++];

  const Ref<MinigameGCRoad> road = RoadUnder(x);
  const float ground = road ? PositionOf(*road).y : roadBaseY;
  // An enemy needs road under it. Over a gap, EnemyAndCoin leaves only the coin.
  if (road && (event == Enemy || event == EnemyAndCoin)) Spawn(enemys, {x, ground});
  if (event == Coin || event == EnemyAndCoin) {
    // Lowest height of the coin in blocks: 2 to clear an enemy, 0 on the road, 1 over a gap.
    // maxCoinYBlockCount must be at least 2, or the first case has nothing to draw from.
    const int lowest = event == EnemyAndCoin ? 2 : road ? 0 : 1;
    Spawn(coins, {x, ground + blockSize * float(Random::Shared().Range(lowest, maxCoinYBlockCount + 1))});
  }
}

Ref<MinigameGCRoad> MinigameGC::RoadUnder(float x) const {
  for (size_t i = 0; i < roads.size(); ++i) {
    const Ref<MinigameGCRoad>& road = roads[(mostLeftRoadIndex + i) % roads.size()];
    // The roads run from left to right, so once one is hidden or starts too far right, none after
    // it can fit.
    if (!road->object->IsActiveSelf() || road->LeftPos() > x - blockSize / 2) break;
    // The road has to bear the full width: for x = 768 and blocks of 64, from 736 to 800. A spot
    // at the edge of a gap therefore counts as having no road.
    if (road->RightPos() >= x + blockSize / 2) return road;
  }
  return nullptr;
}

}  // namespace Qel
