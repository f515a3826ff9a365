/*
 * Passes links from outside to whoever can act on them, and queues those that nobody takes. Setup
 * reads the links that the device has kept, and Receive takes each further one; both check, parse
 * and announce it. Declined links return to the collection, which ProcessParsedData offers to a
 * handler on request.
 */
#include "online/platform/UrlSchemeReceiver.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "engine/platform/Platform.h"

namespace Qel {
namespace {

const Registered<UrlSchemeReceiver> registered;

}  // namespace

void UrlSchemeReceiver::Fields(FieldVisitor& f) { f("targetSchemes", targetSchemes); }

void UrlSchemeReceiver::Setup() {
  Initialize();
  isReady = true;
}

void UrlSchemeReceiver::Initialize() {
  // Runs once even if Setup is called again, so the device's links aren't taken in twice.
  if (std::exchange(isInitialized, true)) return;
  try {
    for (std::string& link : Platform::I()->device->CachedLinks()) Receive(std::move(link), /*skipSchemeCheck=*/false);
  } catch (const std::exception& error) {
    Log::Warning("the device's links can't be read: {}", error.what());
  }
}

bool UrlSchemeReceiver::CanParse(std::span<const std::string> targetSchemes, std::string_view callback) {
  // The comparison is exact, including case. An empty list lets nothing through, and an empty
  // prefix would let everything through.
  return std::ranges::any_of(targetSchemes, [&](const std::string& prefix) { return callback.starts_with(prefix); });
}

void UrlSchemeReceiver::Receive(std::string callback, bool skipSchemeCheck) {
  if (!skipSchemeCheck && !CanParse(targetSchemes, callback)) return;
  try {
    Announce(ParsedData(std::move(callback))).Ignore();
  } catch (const std::exception& error) {
    Log::Warning("a link is ignored: {}", error.what());
  }
}

Task<> UrlSchemeReceiver::Announce(ParsedData link) {
  Task<bool> lastAnswer;
  // Goes through a copy, because a handler may add or remove listeners while it runs.
  for (const Listener& listener : std::vector(onParsedData)) {
    if (listener.owner) lastAnswer = listener.handler(link);
  }
  // With no living listener there is no answer, and the link is queued. If one handler accepts and
  // a later one declines, it is queued as well.
  const bool isHandled = lastAnswer && co_await lastAnswer;
  if (!isHandled) collection.push_back(std::move(link));
}

void UrlSchemeReceiver::ProcessParsedData(const Handler& handler) {
  // The collection is emptied first, so a link declined during the loop goes into the new list and
  // not into the one being walked.
  for (ParsedData& link : std::exchange(collection, {})) Offer(std::move(link), handler).Ignore();
}

// Takes the handler by value, because the answer may come after the caller's own has gone. The
// handler gets a copy of the link, so that a declined one can be queued again.
Task<> UrlSchemeReceiver::Offer(ParsedData link, Handler handler) {
  const bool isHandled = co_await handler(link);
  if (!isHandled) collection.push_back(std::move(link));
}

void UrlSchemeReceiver::AddOnParsedData(const Object* owner, Handler handler) {
  // Clears out listeners whose owners have gone, so the list doesn't grow with each screen that
  // forgets to remove itself.
  std::erase_if(onParsedData, [](const Listener& listener) { return !listener.owner; });
  onParsedData.push_back({owner, std::move(handler)});
}

void UrlSchemeReceiver::RemoveOnParsedData(const Object* owner) {
  std::erase_if(onParsedData, [&](const Listener& listener) { return listener.owner.Get() == owner; });
}

}  // namespace Qel
