#pragma once

#include <vector>

#include "home/phone/PhoneScreen.h"
#include "ui/framework/widgets/PlayerCard.h"

namespace Qel {

class Animator;
class Button;
class CorrectedInputField;
class DigitCells;
class NumberPad;
class TabPanels;

class TeamMenuView final : public BaseView {
 public:
  enum Panel : int { JoinPanel, InvitePanel, MembersPanel };

  void Fields(FieldVisitor& f) override;
  void SetTeamIdDigits(int digits) const;
  // Shows the own team, or that there is none.
  void ShowTeam() const;
  void ShowMembers() const;
  // A panel that the player chooses comes in from its tab's side.
  void ChangePanel(int panel);

  Ref<TabPanels> tabs;
  Ref<Button> closeButton;
  Ref<Button> backToGameButton;

  Ref<NumberPad> joinPad;
  Ref<Button> joinButton;

  Ref<Button> createButton;
  Ref<CorrectedInputField> invitation;
  Ref<Button> postButton;
  Ref<Button> shareOnSNSButton;

  Ref<Button> leaveTeamButton;

 private:
  std::vector<Ref<Button>> toggleButtons;
  Ref<Animator> panelInAnimator;
  Ref<SceneObject> createTeamPanel;  // in place of the number while there is no team
  Ref<DigitCells> inviteTeamId;
  std::vector<Ref<SceneObject>> lockImages;
  Ref<DigitCells> leaveTeamId;
  std::vector<Ref<PlayerCard>> members;

  int activePanelIdx = JoinPanel;
};

// Where the player joins a home team by its number, founds one and invites others, sees who is in it, and leaves it.
class TeamMenuPresenter final : public PhoneScreenPresenter<TeamMenuView> {
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;

  Task<> Join();
  Task<> Create();
  Task<> Post();
  Task<> Share();
  Task<> Leave();
  // The buttons' way out, which stores the invitation. The back key only closes.
  Task<> SaveAndClose();
};

}  // namespace Qel
