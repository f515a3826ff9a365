#pragma once

#include <set>

#include "ui/framework/screens/Presenter.h"

namespace Qel {

class AnnounceListView;
class Button;

class AnnounceView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<AnnounceListView> listView;
  Ref<Button> closeButton;
  Ref<Button> backToGameButton;  // in its place if the news have come up by themselves
};

// The news of the game. Each is marked as new until the player has had it in sight.
class AnnouncePresenter final : public UnitPresenter<AnnounceView> {
 public:
  // For news that come up by themselves. Ends when the player has closed them.
  static Task<> RunAsSingleView(UIOwner owner);

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  void OnPressBackKey() override;
  void SaveLocalSaveData() const;

  std::set<int32_t> displayedNewsIds;  // before and during this visit, of the news that still exist
};

}  // namespace Qel
