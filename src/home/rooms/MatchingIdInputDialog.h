#pragma once

#include <optional>

#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class NumberPad;

// Who leads a team can't watch a battle. Returns whether the player does, and has been told so.
bool RefuseToWatchAsTeam();

class MatchingIdInputDialogView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<NumberPad> numberPad;
  Ref<Button> joinAsPlayerButton;
  Ref<Button> joinAsAudienceButton;
  Ref<Button> closeButton;
};

struct RoomToJoin {
  int32_t matchingId = 0;
  bool isAudience = false;
};

// The player types the number of a room. The input is shown at first, unless it is 0. Answers with nothing if the
// player goes back.
class MatchingIdInputDialogPresenter final
    : public AwaitUnitPresenter<MatchingIdInputDialogView, int32_t, std::optional<RoomToJoin>> {
 public:
  void OnPressBackKey() override { CloseWith(); }

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  void Join(bool isAudience);
  void ShowWhetherTyped() const;
};

}  // namespace Qel
