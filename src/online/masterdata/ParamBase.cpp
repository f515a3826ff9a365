#include "online/masterdata/ParamBase.h"

#include <utility>

#include "engine/base/Log.h"
#include "engine/crypto/Digest.h"
#include "engine/frame/Time.h"
#include "online/masterdata/Exchange.h"
#include "online/masterdata/LocalCopy.h"
#include "online/masterdata/MasterConfig.h"
#include "proto/tables/MasterData.pb.h"

namespace Qel {
namespace {

constexpr double LimitAccessSeconds = 60;

// The cipher of the local copies detects no damage before the last block, and a damaged table that still parses would
// keep its digest and count as current for ever. So a copy whose digest begins with "sha256:" must match it. If the
// server computes its digests differently, the table is simply fetched at every start.
void CheckDigest(ByteView store) {
  constexpr std::string_view Prefix = "sha256:";
  constexpr uint32_t MetaTag = 0x0A;  // field 1 of every Store
  google::protobuf::io::CodedInputStream input(store.data(), static_cast<int>(store.size()));
  uint32_t metaSize = 0;
  std::string metaBytes;
  ::master::Meta meta;
  if (input.ReadTag() != MetaTag || !input.ReadVarint32(&metaSize) || metaSize > store.size()) return;
  if (!input.ReadString(&metaBytes, static_cast<int>(metaSize)) || !meta.ParseFromString(metaBytes)) return;
  if (!meta.digest().starts_with(Prefix)) return;
  if (meta.digest().substr(Prefix.size()) != Sha256Hex(store.subspan(input.CurrentPosition()))) {
    throw std::runtime_error("the rows don't fit the digest");
  }
}

}  // namespace

ParamBase::ParamBase(std::string name, std::string localFileName)
    : name(std::move(name)), localFileName(std::move(localFileName)) {}

Task<> ParamBase::Load(bool useCache) {
  if (loading.IsDone()) {
    if (useCache && hasRows && !MasterConfig::AvoidsCache()) co_return;
    if (answeredAt && Time::Real() - *answeredAt < LimitAccessSeconds) co_return;
    loading = Refresh();
  }
  co_await loading;  // not returned: one caller's cancellation must not cancel it for the others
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
  hasRows = true;  // an "unchanged" answer counts as loaded, even without a local copy
  answeredAt = Time::Real();
}

void ParamBase::ReadLocalCopy() {
  try {
    const std::optional<Bytes> copy = LocalCopy::Read(localFileName);
    if (!copy) return;
    CheckDigest(*copy);
    Accept(*copy);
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
  triedLocalCopy = true;  // the file may not be deleted yet
  digest.reset();
  answeredAt.reset();
}

void ParamBase::RequireRows() const {
  if (!hasRows && loading.IsDone()) throw ParamException::NotLoad(name);
}

}  // namespace Qel
