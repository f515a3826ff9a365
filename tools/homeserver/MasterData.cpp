#include "tools/homeserver/MasterData.h"

#include <algorithm>
#include <cctype>

#include "engine/crypto/Digest.h"
#include "proto/tables/ParamText.pb.h"
#include "tools/homeserver/TableFile.h"

namespace Qel::Serving {
namespace {

// The name becomes part of a path.
bool IsCatalogueName(std::string_view name) {
  return !name.empty() &&
         std::ranges::all_of(name, [](unsigned char letter) { return std::isalnum(letter) || letter == '_'; });
}

}  // namespace

Answer MasterData::Respond(const std::string& request) {
  ::master::Request asked;
  if (!asked.ParseFromString(request) || !IsCatalogueName(asked.name())) return {.status = Answer::BadRequest};

  // Read on every request, so that an edit takes effect at once. A catalogue without a file has no rows, because an
  // error would keep the player in the retry dialog for ever.
  const auto store = folder.empty() ? nullptr : ReadTableFile(folder, asked.name());
  const std::string rows = store ? store->SerializeAsString() : std::string();
  const std::string digest = "sha256:" + Sha256Hex(AsBytes(rows));
  if (digest == asked.digest()) return {};

  // Every Store has its meta in the same field, and concatenated protobuf messages are parsed as one.
  ::ParamText::Store head;
  head.mutable_meta()->set_name(asked.name());
  head.mutable_meta()->set_digest(digest);
  head.mutable_meta()->set_size(std::ssize(rows));
  return {.body = head.SerializeAsString() + rows};
}

}  // namespace Qel::Serving
