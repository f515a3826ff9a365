#pragma once

#include "engine/ui/controls/Button.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/screens/Presenter.h"

namespace Qel {

// The base of a screen of the phone that may also be opened without the phone. Its view has a `closeButton`, and a
// `backToGameButton` in a row that is hidden at first.
template <class View>
class PhoneScreenPresenter : public UnitPresenter<View> {
 public:
  // For an opener other than the phone, before the run: the screen offers the way back to the game, and while it is
  // open, dialogs look like a part of the phone.
  void SetupAsStandaloneMode() {
    isStandalone = true;
    this->view->closeButton->object->SetActive(false);
    this->view->backToGameButton->object->Parent()->SetActive(true);
    this->view->OnViewOpen.Add(this, [] { DialogHelper::SetSmartphoneMode(true); });
    this->view->OnViewClose.Add(this, [] { DialogHelper::SetSmartphoneMode(false); });
  }

 private:
  void OnDestroy() override {
    if (isStandalone && this->view->IsVisible()) DialogHelper::SetSmartphoneMode(false);
  }

  bool isStandalone = false;
};

}  // namespace Qel
