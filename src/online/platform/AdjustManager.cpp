/*
 * Sends milestones and purchases to the platform's attribution service. Setup starts the service
 * if there is an app token; SendEvent and SendPurchase both end in Track, which looks up the
 * event's token.
 */
#include "online/platform/AdjustManager.h"

#include "engine/base/EnumName.h"
#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "engine/platform/Platform.h"

namespace Qel {
namespace {

constexpr const char* Currency = "JPY";

const Registered<AdjustManager> registered;

}  // namespace

void AdjustManager::Fields(FieldVisitor& f) {
  f("adjust", adjust);
  f("adjustCodeMap", adjustCodeMap);
}

void AdjustManager::Setup() {
  isReady = true;  // set first, because the game works without the service
  if (adjust.appToken.empty()) return;
  Platform::I()->attribution->Start(adjust);
  // Set only after Start has returned, so if that throws, Track stays silent.
  isStarted = true;
}

void AdjustManager::SendEvent(AdjustEventId id) {
  // A purchase needs its revenue, so it must go through SendPurchase.
  if (id != AdjustEventId::Purchase) Track(id, std::nullopt);
}

void AdjustManager::SendPurchase(double price) { Track(AdjustEventId::Purchase, {{price, Currency}}); }

void AdjustManager::Track(AdjustEventId id, std::optional<AttributionEvent::Revenue> revenue) {
  // The key is the enumerator's name, so renaming one loses its token.
  const auto token = adjustCodeMap.find(NameOf(id));
  if (!isStarted || token == adjustCodeMap.end()) return;
  try {
    Platform::I()->attribution->Track({token->second, std::move(revenue)});
  } catch (const std::exception&) {
    Log::Failure(Describe());  // the purchase continues
  }
}

}  // namespace Qel
