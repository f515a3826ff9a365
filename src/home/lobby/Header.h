#pragma once

#include <deque>

#include "proto/home_push.pb.h"
#include "ui/framework/screens/Presenter.h"

namespace Qel {

class Button;
class FillableGraphic;
class PlayableDirectorController;
class PlayerCard;
class Sprite;
class SpriteImage;
class Text;

class HeaderView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  void ApplyUser(const ::common::User& user) const;
  void UpdateTeamId() const;
  // A player who is ready for the team's battle has to stay in the lobby.
  void SetLockSmartphoneAndConfig(bool isLocked) const;
  // What changes with the time too: the VIP mark, the next vault and the badge.
  void UpdateStatus() const;
  // Ends when the phone may open, while the button still moves.
  Task<> PlaySmartphoneExpandAnimation() const;

  Ref<Button> buttonConfig;
  Ref<Button> buttonCredit;
  Ref<Button> buttonTeamId;
  Ref<Button> buttonSmartphone;
  Ref<PlayableDirectorController> playableDirectorSmartphone;
  Ref<SceneObject> rootOffline;

  Ref<Button> buttonNotification;
  Ref<Text> textNotification;
  Ref<SceneObject> iconCommunity;
  float showNotificationTime = 5;  // in seconds

 private:
  void ApplyBattleRank(const ::common::BattleRank& reached) const;

  Ref<PlayerCard> player;
  Ref<Text> textLevel;
  Ref<FillableGraphic> imageLevelGauge;
  Ref<SceneObject> rootBattleRank;
  Ref<Text> textBattleRankPoint;
  Ref<FillableGraphic> imageBattleRankGauge;
  Ref<SceneObject> imageVipIcon;
  Ref<Text> textCredit;
  Ref<Text> textDollar;
  Ref<Text> textTeamId;

  Ref<SceneObject> rootVaultBalloon;
  Ref<SpriteImage> imageVaultIcon;
  AssetRef<Sprite> spriteVaultSlotFree;
  AssetRef<Sprite> spriteVaultSlotFull;
  Ref<SceneObject> rootHasUnlockVaultGlow;
  Ref<Text> textTimeVaultUnlock;
  Ref<FillableGraphic> imageVaultUnlockGauge;
  Ref<SceneObject> rootBadge;

  float delayOpenSmartphoneMenu = 0.1f;  // in seconds
};

struct HeaderHandler : ViewHandler {
  std::function<Task<>()> OpenConfig;
  std::function<Task<>()> OpenPurchase;
};

// The band at the top of the lobby: who the player is, what they own and what waits for them, with the way to the
// phone. It opens once, and follows all that it shows by itself. What leads to a screen without a template is hidden or
// inert.
class HeaderPresenter final : public UnitPresenter<HeaderView, HeaderHandler> {
 public:
  void FrameStep() override;

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  bool IsSupportBackKey() const override { return false; }

  Task<> OpenSmartphoneMenu();
  Task<> OpenCommunityMenu();
  void OnNotification(const ::Notification& notification);
  Task<> ShowNotifications();

  std::deque<::Notification::Remote> notifications;
  Task<> showing;
  float time = 0;  // in seconds, since the status was last updated
};

}  // namespace Qel
