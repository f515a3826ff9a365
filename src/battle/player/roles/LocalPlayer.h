#pragma once

#include "battle/player/roles/PlayerOnClient.h"

namespace Qel {

class PlayerIntelligence;

// The player that this device steers. It moves and fires at once from the pad, and reports each frame to the server.
// From the server it takes only what the server decides: life, gold, status effects, hits, stuns and death.
class LocalPlayer final : public PlayerOnClient {
 public:
  LocalPlayer();
  ~LocalPlayer() override;
  void FrameStep() override;
  void Setup() override;
  bool IsLocalPlayer() const override { return true; }
  bool TrgGangSkill(const KeyInput& key) const override;

  void SendPlayerUpdate();
  // The next `sendFrameCount` updates tell the server what a shot has hit here.
  void SetLocalHitInfo(int32_t hitObjectId, int32_t sendFrameCount);

  void OnDie() override;
  void CreateKingpinEffect();
  // The HUD calls this when the rank that it shows changes. Plays the voices for taking and losing the lead.
  void OnChangedRank(int32_t rank, int32_t previous);

  Own<PlayerIntelligence> intelligencePadControl;  // the cockpit sets it
  bool isDeadLeaveRoom = false;

 private:
  enum class Aura { None, Ready, Kingpin };
  struct Loss {
    int32_t amount;
    float time;
  };

  void ApplySync(const Packet::PlayerSync& sync) override;
  void ApplyState(State serverState);
  void ApplyCards(const Packet::PlayerSync& sync);
  void ApplyValues(const Packet::PlayerSync& sync);

  void OnDamage(AttackParam& attack) override;
  void BeginTakeOffGrace() override;
  void OnHealingBegins() override;
  // One of the gang's own voice files.
  void SayFile(std::string_view fileName) const;
  void OnChangedGold(int32_t gold, int32_t previous);
  void OnChangedGangSkillPower(float power, float previous);
  void OnChangedCanAttack(bool canAttack, bool previous);

  int32_t serverGangSkillId = 0;  // the last request that the server has seen
  int32_t localHitObjectId = -1;
  int32_t localHitSendFrame = 0;

  Aura aura = Aura::None;
  bool isPlayedGetFirstRankVoice = false;
  bool isPlayedFallFirstRankVoice = false;
  std::vector<Loss> lostMoneyLog;
  float lastLostMoneySePlayedTime = 0;
};

}  // namespace Qel
