#pragma once

#include <optional>
#include <string_view>

#include "proto/app_store.pb.h"
#include "tools/homeserver/Http.h"
#include "tools/homeserver/Store.h"

// Simulates the platform's store, which sells everything and takes no money. It keeps each sale, so the home server can
// ask whether a receipt is true, and a game that was killed learns of its purchase at the next start.
namespace Qel::Serving::AppStore {

constexpr const char* Path = "/store";

// The body is an `AppStore::Request`.
Answer Trade(Store& store, const Question& question);
// The sale that this receipt proves.
std::optional<::AppStore::Sale> Verify(Store& store, std::string_view transactionId, std::string_view receipt);

}  // namespace Qel::Serving::AppStore
