/*
 * Shows a screen while the position is being read and hands the reading to whoever opened it.
 * Measuring starts when the view has opened and keeps the running read in a member, through which
 * the back key and the cancel button can cancel it. FindPlace puts the permission request in front
 * and turns every outcome but a success into nothing.
 */
#include "home/account/LocationMeasuring.h"

#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "engine/task/Combine.h"
#include "engine/ui/controls/Button.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManagerExtension.h"

namespace Qel {
namespace {

using LocationUtility::LocationInfo;
using State = LocationUtility::ELocationState;

const Registered<TransferLocationMeasuringView, TransferLocationMeasuringPresenter> registered;

// Success and Cancel have no text of their own and would get the general failure text, so
// Measuring filters them out before it calls this.
TextUICommon GetLocationMeasuringErrorMessage(State state) {
  switch (state) {
    case State::Zero: return TextUICommon::LOCATION_ERROR_ZERO;
    case State::ErrorDeviceSetting: return TextUICommon::LOCATION_ERROR_DEVICE;
    case State::ErrorMockLocation: return TextUICommon::LOCATION_ERROR_OPTION;
    case State::ErrorFakeLocationApp: return TextUICommon::LOCATION_ERROR_PACKAGE;
    default: return TextUICommon::LOCATION_ERROR_FAILED;
  }
}

}  // namespace

void TransferLocationMeasuringView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("btnCancel", btnCancel);
}

// GetLocation takes its limits from this catalog, so it has to be there before the measuring
// starts.
LoadSet TransferLocationMeasuringPresenter::RequiredMasterData() const { return {ParamAllCatalog::I()}; }

void TransferLocationMeasuringPresenter::Setup() {
  view->btnCancel->onClick.Add(this, &TransferLocationMeasuringPresenter::OnPressBackKey);
  view->OnViewOpened.Add(this, [this] { Measuring().EndWith(this).Ignore(); });
}

Task<> TransferLocationMeasuringPresenter::Measuring() {
  reading = LocationUtility::GetLocation();
  // Try catches a cancellation or an error of the read, so that the lines below still run and the
  // screen closes in those cases too.
  const Outcome<LocationInfo> measured = co_await Try(reading);
  LocationInfo place{measured.FailedWith<Cancelled>() ? State::Cancel : State::Failed};
  if (measured) place = *measured.value;
  if (measured.FailedWith<std::exception>()) Log::Warning("no position: {}", Log::Describe(measured.failure));
  // A cancelled read closes without a message, as it was the player who ended it.
  if (place.result != State::Success && place.result != State::Cancel) {
    co_await DialogHelper::ShowInformationDialog(TextOf(GetLocationMeasuringErrorMessage(place.result)),
                                                 UI::Canvas::Modal);
  }
  CloseWith(place);
}

Task<std::optional<LocationInfo>> TransferLocationMeasuringPresenter::FindPlace(UIOwner owner) {
  const bool isAllowed = co_await LocationUtility::RequestPermission();
  if (!isAllowed) co_return std::nullopt;
  const auto place = co_await UIManagerExtension::Show<TransferLocationMeasuringPresenter>(
      UI::Canvas::Modal, HomeUI::TRANSFER_LOCATION_MEASURING, owner);
  if (!place.succeeded || place.result.result != State::Success) co_return std::nullopt;
  co_return place.result;
}

}  // namespace Qel
