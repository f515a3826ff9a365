#pragma once

#include <memory>

#include "proto/Forward.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class DrawnCard;
class GetItemDialog;
class PlayableDirector;
class Text;

class VaultUnlockResultView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<Text> nameText;
  Ref<SceneObject> vaultBase;  // where the vault opens
  Ref<Button> skipButton;      // covers the screen until the card shows
  Ref<SceneObject> content;    // all that shows with the card
  Ref<DrawnCard> card;
  Ref<Text> effectText;
  Ref<Button> closeButton;
  Ref<GetItemDialog> getItemDialog;
};

struct OpenedVault {
  int vaultId = 0;
  std::shared_ptr<const ::Home::OpenVault_Res> content;
};

// Opens a vault before the player's eyes, and shows the card that was in it. The dollars come when they close it.
class VaultUnlockResultPresenter final : public AwaitUnitPresenter<VaultUnlockResultView, OpenedVault> {
 public:
  void OnPressBackKey() override;

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;

  Task<> PlayOpening();
  void SkipOpening() const;
  void ShowContent() const;
  Task<> ShowDollars() const;
  Task<> Leave();

  Ref<PlayableDirector> opening;
  bool isLeaving = false;
};

}  // namespace Qel
