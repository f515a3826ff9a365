#include "online/masterdata/ParamBase.h"

#include <utility>

#include "engine/base/Log.h"
#include "engine/frame/Time.h"
#include "online/masterdata/Exchange.h"
#include "online/masterdata/LocalCopy.h"
#include "online/masterdata/MasterConfig.h"

namespace Qel {
namespace {

constexpr double LimitAccessSeconds = 60;

}  // namespace

ParamBase::ParamBase(std::string name, std::string localFileName)
    : name(std::move(name)), localFileName(std::move(localFileName)) {}

Task<> ParamBase::Load(bool useCache) {
  if (loading.IsDone()) {
    if (useCache && hasRows && !MasterConfig::AvoidsCache()) co_return;
    if (answeredAt && Time::Real() - *answeredAt < LimitAccessSeconds) co_return;
    loading = Refresh();
  }
  co_await loading;  // not handed out: one caller's cancellation must not end it for the others
}

Task<> ParamBase::Refresh() {
  if (!std::exchange(triedLocalCopy, true)) ReadLocalCopy();

  std::optional<Bytes> body = co_await AskForCatalogue(name, digest.value_or("NONE"));
  if (!body) {
    if (!hasRows) throw ParamException::Network(fmt::format("The request for {} timed out.", name));
    Log::Warning("The request for {} timed out: going on with the rows held", name);
    co_return;
  }
  if (!body->empty()) {
    Accept(*body);
    LocalCopy::Write(localFileName, std::move(*body));
  }
  hasRows = true;  // "unchanged" counts even where nothing was held
  answeredAt = Time::Real();
}

void ParamBase::ReadLocalCopy() {
  try {
    if (const std::optional<Bytes> copy = LocalCopy::Read(localFileName)) Accept(*copy);
  } catch (const std::exception& error) {
    Log::Warning("The local copy of {} is fetched again: {}", name, error.what());
  }
}

void ParamBase::Accept(ByteView store) {
  try {
    digest = ReplaceRows(store);
  } catch (const std::exception& error) {
    Log::Warning("{} is refused: {}", name, error.what());
    throw ParamException::Parse(name, error.what());
  }
  hasRows = true;
  OnResetItems();
}

void ParamBase::Delete() {
  LocalCopy::Remove(localFileName);
  triedLocalCopy = true;  // the file may be there for a moment yet
  digest.reset();
  answeredAt.reset();
}

void ParamBase::RequireRows() const {
  if (!hasRows && loading.IsDone()) throw ParamException::NotLoad(name);
}

}  // namespace Qel
