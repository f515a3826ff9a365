#pragma once

#include <array>
#include <deque>

#include "battle/cockpit/IUIBattle.h"
#include "battle/hud/HudParts.h"
#include "battle/protocol/values/TeamSurvivalProgress.h"

namespace Qel {

class PlayerShared;
class StateBattle;

// The announcements of a battle. Each kind has a queue and a place of its own. The view also watches the battle, and
// posts the game caller's lines: the start, the target, the time and the survivors.
class UIBattleAnnounce final : public Component, public IUIBattle {
 public:
  enum class Type { Small, Large, LiveGang, CauseOfDeath };
  // Chooses the game caller's balloon.
  enum class Attr { None, Time, GangNum };
  // For so long a banner or a balloon stays before one that waits replaces it.
  static constexpr float ShowMessageAtLeastSeconds = 1;

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  void Dispose() override;

  // For the display time of its kind. `voice` may be empty.
  void Play(Type type, Attr attr, std::string text, std::string voice = {});
  void Play(Type type, Attr attr, std::string text, float duration, std::string voice);
  void Clear(Type type) { LaneOf(type).messages.clear(); }
  // What is hidden still counts down.
  void SetEnableAnnounce(Type type, bool enable, UI::DisableFlag reason);

  // Names who has knocked the victim out. It says nothing if the attacker is not known.
  void PlayTeamMemberDeath(const PlayerShared& victim);
  void RequestMessageGreatTreasureChestDamage();
  // A team battle reports these two whenever they change.
  void ApplyTimeOfRobberyPhase(float remainingSeconds);
  void ApplyLivingGangNum(int32_t alive);

  Ref<StateBattle> battle;

 private:
  struct Message {
    std::string text;
    Attr attr = Attr::None;
    float duration = 0;
    std::string voice;
    float shownTime = 0;
    bool hasBegun = false;
  };
  // One kind's place and queue.
  struct Lane {
    void Fields(FieldVisitor& f);

    Ref<SceneObject> root;
    std::vector<Ref<Text>> texts;  // by Attr; each is the child of its own balloon
    size_t lines = 1;              // shown at once
    bool givesWay = false;

    std::deque<Message> messages;
    UI::DisableFlag disableFlag = UI::DisableFlag::None;
  };

  Lane& LaneOf(Type type) { return lanes[static_cast<size_t>(type)]; }
  void ApplyBattleProgress(TeamSurvivalProgress progress);
  void UpdateRegisterMessages();
  void UpdateShowMessages(Lane& lane) const;

  std::array<Lane, 4> lanes;

  TeamSurvivalProgress prevProgress = TeamSurvivalProgress::Invalid;
  ptrdiff_t prevGreatTreasureChestNum = 0;
  bool targetDestructed = false;
  float treasureChestOnDamageAnnounceCoolTimeCount = 0;
  int32_t prevBattleTimeSec = 0;
  int32_t prevLivingGangNum = 0;
};

// The warning that the battle server is late.
class UIBattleNetworkCondition final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  void SetEnable(bool enable, UI::DisableFlag reason) { Allow(disableFlag, enable, reason); }

  Ref<StateBattle> battle;

 private:
  Ref<SceneObject> root;
  UI::DisableFlag disableFlag = UI::DisableFlag::None;
};

}  // namespace Qel
