#pragma once

#include "minigame/MinigameGCChara.h"

namespace Qel {

class Tweener;

// Runs with the land, and scores when the player runs into it.
class MinigameGCEnemy final : public MinigameGCChara {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  int Score() const { return score; }
  bool IsDead() const { return isDead; }
  void Dead();
  void ResetGame();

 private:
  void OnStart() override { PlaySprites(stateIdle); }

  int score = 100;
  State stateIdle, stateRun;
  Ref<SceneObject> body;
  Ref<MinigameGCDead> dead;

  bool isDead = false;
  bool isRunning = false;
};

// A coin.
class MinigameGCScoreItem final : public MinigameGCChara {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  int Score() const { return score; }
  bool CanGet() const { return !isTaken; }
  // It flies off by its tweens of group 1.
  void Get();
  void ResetGame();

 private:
  void OnCreate() override;
  void OnStart() override { PlaySprites(stateIdle); }

  int score = 100;
  State stateIdle, stateGet;

  std::vector<Ref<Tweener>> tweeners;
  bool isTaken = false;
};

// One piece of the road. Its object stands at its left end, at the height on which one runs.
class MinigameGCRoad final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  float LeftPos() const;
  float RightPos() const;
  void SetLength(float length);

 private:
  Ref<RectTransform> rightRect;
};

// A number in pictures.
class MinigameGCNumber final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  int Value() const { return value; }
  // At most as many nines as it has digits.
  void SetValue(int newValue);

 private:
  std::vector<Ref<SpriteImage>> digits;  // the ones first
  int value = 0;
};

// A layer that moves sideways as the land scrolls.
class MinigameGcScrollX final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

 private:
  void OnCreate() override;

  float scrollRate = 1;
  float loopX = 0;  // how far it goes from its middle before it jumps back; 0 for no limit
  Ref<MinigameGC> game;
};

// A layer that rises with the land when a game begins.
class MinigameGcScrollY final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void LateStep() override;

 private:
  void OnCreate() override;

  float scrollRate = 1;
  float baseY = 0;
  Ref<MinigameGC> game;
};

}  // namespace Qel
