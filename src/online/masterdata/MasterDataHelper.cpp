/*
 * Loads a set in chunks and repeats it, gives up or starts a reboot, depending on the failure and
 * the options. Load runs LoadInChunks as one attempt and examines its outcome; only the retry
 * dialog leads round the loop again.
 */
#include "online/masterdata/MasterDataHelper.h"

#include "engine/base/Log.h"
#include "engine/task/Combine.h"
#include "online/net/HomeRequest.h"
#include "proto/enumeration.pb.h"

namespace Qel {
namespace {

constexpr size_t ChunkSize = 3;

}  // namespace

Task<bool> MasterDataHelper::Load(LoadSet set, MasterDataLoadOptions options) {
  const bool showUi = options.showUi;
  // Hides the progress however the coroutine ends, by a result, an exception or cancellation.
  const Finally hide([&] {
    if (showUi && indicator) indicator->CloseMasterDataLoading();
  });
  while (true) {
    // Each attempt gets a copy of the set. A retry goes through all of it, but catalogues answered
    // within the last minute return at once.
    const Outcome<void> outcome = co_await Try(LoadInChunks(showUi, set));
    if (outcome) co_return true;
    // Cancellation is no failure to report, so it passes on without a dialog, whatever `throws`
    // says.
    if (outcome.FailedWith<Cancelled>()) std::rethrow_exception(outcome.failure);
    const std::string message = Log::Describe(outcome.failure);
    Log::Warning("master data: {}", message);

    const ParamException* failure = outcome.FailedWith<ParamException>();
    // Comes before the test of `showUi`, so maintenance is shown even to a silent load.
    if (failure && failure->IsMaintenance()) {
      co_await HomeRequest::I()->ShowNetworkDialog(NetworkButtonMode::CLOSE, ::enm::ERROR_UNDER_MAINTENANCE, "");
      co_await HomeRequest::I()->PrepareReboot();
    } else if (showUi) {
      co_await HomeRequest::I()->ShowNetworkDialog(NetworkButtonMode::RETRY, ::enm::ERROR_MASTER_DATA_REQUEST, message);
      continue;
    }
    if (options.throws) std::rethrow_exception(outcome.failure);
    co_return false;
  }
}

Task<> MasterDataHelper::LoadInChunks(bool showUi, LoadSet set) {
  const auto showProgress = [&](size_t loaded) {
    if (showUi && indicator) indicator->ShowMasterDataProgress(loaded, set.size());
  };
  if (showUi && indicator) indicator->OpenMasterDataLoading();
  for (size_t first = 0; first < set.size(); first += ChunkSize) {
    showProgress(first);
    std::vector<Task<>> loads;
    // The last chunk may be short: of 29 catalogues, it starts at 27 and takes two.
    for (size_t index = first; index < std::min(first + ChunkSize, set.size()); ++index) {
      loads.push_back(set[index]->Load(/*useCache=*/false));
    }
    co_await All(std::move(loads));
  }
  showProgress(set.size());
}

void MasterDataHelper::DeleteAllMasterData() {
  for (const Ref<ParamBase>& catalogue : LoadSets::AllParams()) catalogue->Delete();
}

}  // namespace Qel
