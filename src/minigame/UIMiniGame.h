#pragma once

#include "battle/session/UserData.h"
#include "proto/Forward.h"
#include "ui/framework/manager/BackKeyHandler.h"
#include "ui/framework/manager/IMiniGameWindow.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class BulletIcon;
class Button;
class FillableGraphic;
class Text;

// Keeps the player company while a match is found or content is downloaded: a small game, with the player's profile and
// the way out, or with the progress.
class UIMiniGame final : public Component, public IMiniGameWindow, public IBackKeyHandler {
 public:
  using CancelAction = std::function<Task<>()>;  // from the click to when the button can be pressed again

  // Loads it if need be, and opens it for a match. UIManager::CloseMiniGame ends it.
  static void OpenForMatching(std::optional<Battle::UserData> userData, ::enm::BattleMode battleMode,
                              CancelAction onClickCancel = {});

  void Fields(FieldVisitor& f) override;

  // Without user data it shows no profile, and without an action no cancel button.
  void Open(const std::optional<Battle::UserData>& userData, ::enm::BattleMode battleMode, CancelAction onClickCancel);
  void OpenLoading();
  // From 0 to 1.
  void SetLoadingProgress(float progress) const;
  void SetActiveRootFooter(bool active) const { rootFooter->SetActive(active); }
  void Close() override;

  // The player leaves by the cancel button only.
  void OnPressBackKey() override;

 private:
  void OnCreate() override;
  void OnEnable() override;
  void OnDisable() override;
  void ShowProfile(const Battle::UserData& userData);
  void ShowTexts(::enm::BattleMode battleMode) const;
  Task<> Cancel();

  Ref<SceneObject> rootMatching;  // the texts
  Ref<SceneObject> rootPlayerProfile;
  PictureSlot portrait;
  std::vector<Ref<BulletIcon>> bulletIcons;
  Ref<Text> textMatching;
  Ref<Text> textCautionMessage;
  Ref<Text> textObtainableDollar;
  Ref<Button> buttonCancel;
  Ref<SceneObject> rootFooter;
  Ref<SceneObject> rootLoading;
  Ref<FillableGraphic> imageLoadProgress;

  CancelAction onClickCancel;
};

}  // namespace Qel
