#pragma once

#include <string>
#include <vector>

#include "ui/framework/screens/Presenter.h"

namespace Qel {

class Button;
class CorrectedInputField;
class FollowListPanel;
class TabPanels;
class Text;

// Where the player finds friends by code: copies or shares the own one, and enters somebody else's.
class InvitationPanel final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  // Without a code there is nothing to copy or to share.
  void Show(std::string newFriendCode);

 private:
  void OnCreate() override;
  void UpdateRegisterButton() const;
  Task<> CopyFriendCode();
  Task<> ShareInvitation();

  Ref<Text> friendCodeText;
  Ref<Button> copyButton;
  Ref<Button> shareButton;
  Ref<CorrectedInputField> friendCodeInputField;
  Ref<Button> registerButton;

  std::string friendCode;
  std::string shortDynamicLinkUrl;  // made at the first share
};

class FollowMenuView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<TabPanels> tabs;
  Ref<InvitationPanel> invitationPanel;
  std::vector<Ref<FollowListPanel>> followListPanels;
  Ref<Button> closeButton;
};

// The player's follows and followers, the search for others, and invitations.
class FollowMenuPresenter final : public UnitPresenter<FollowMenuView> {
 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
};

}  // namespace Qel
