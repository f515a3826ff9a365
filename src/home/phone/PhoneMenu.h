#pragma once

#include <vector>

#include "proto/Forward.h"
#include "ui/framework/screens/Presenter.h"

namespace Qel {

class Button;
class PageControl;
class PageScrollView;
class PhoneApp;
class PlayableDirectorController;
class VaultIcon;

class PhoneMenuView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  void SetupVaults() const;
  void UpdateBadge(const ::Home::GetBadge_Res& badge) const;
  void UpdateNewsBadge() const;
  // While a screen is open on top of the menu, the phone is out of sight.
  Task<> Show() { return Slide(/*in=*/true).EndWith(this); }
  Task<> Hide() { return Slide(/*in=*/false).EndWith(this); }

  Ref<Button> backToGameButton;
  std::vector<Ref<VaultIcon>> vaultIconList;  // by their slots

 private:
  void OnCreate() override;
  void OnStart() override;
  void OnDestroy() override;
  Task<> Slide(bool in);

  Ref<SceneObject> announceBadge;
  Ref<SceneObject> missionBadge;
  Ref<SceneObject> presentBadge;
  Ref<SceneObject> communityBadge;
  Ref<PageScrollView> pageScrollView;
  std::vector<Ref<SceneObject>> pages;
  Ref<PageControl> pageControl;
  Ref<SceneObject> body;
  Ref<PlayableDirectorController> timelineController;  // its timeline takes the body out of sight
  bool isShown = true;
};

// The player's phone: apps that open other screens or web pages, and the vaults. An app whose screen doesn't exist is
// hidden.
class PhoneMenuPresenter final : public UnitPresenter<PhoneMenuView> {
 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  void OnPressBackKey() override;

  Task<> Open(Ref<PhoneApp> app);
  Task<> OpenScreen(Ref<PhoneApp> app);
  Task<> UnlockVault(int vaultId, int index, int64_t timeOpen);
};

}  // namespace Qel
