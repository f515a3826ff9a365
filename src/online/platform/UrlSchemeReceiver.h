#pragma once

#include <functional>
#include <span>
#include <string>
#include <vector>

#include "core/IGameSystem.h"
#include "core/Singleton.h"
#include "engine/task/Task.h"
#include "online/platform/ParsedData.h"

namespace Qel {

// Takes the links that open the program from outside, invitations above all, and keeps them until somebody can act on
// them. One of the managers. A link that can't be read, or whose handler fails, is logged and dropped.
//
//   const auto handler = [this](ParsedData link) { return ProcessUrlSchema(std::move(link)); };
//   UrlSchemeReceiver::I()->ProcessParsedData(handler);
//   UrlSchemeReceiver::I()->AddOnParsedData(this, handler);
class UrlSchemeReceiver : public Singleton<UrlSchemeReceiver>, public IGameSystem {
 public:
  using ParsedData = Qel::ParsedData;
  using Handler = std::function<Task<bool>(ParsedData)>;  // true: it is dealt with

  void Setup() override;
  bool IsReady() const override { return isReady; }

  // Offers the link to the handlers, and queues it unless the last of them deals with it.
  void Receive(std::string callback, bool skipSchemeCheck);
  // Offers every waiting link, the oldest first, without waiting for one answer before the next offer. Those that are
  // declined wait again.
  void ProcessParsedData(const Handler& handler);
  const std::vector<ParsedData>& ToCollection() const { return collection; }

  // For the links that come from now on, until it is removed or its owner goes.
  void AddOnParsedData(const Object* owner, Handler handler);
  void RemoveOnParsedData(const Object* owner);

  static bool CanParse(std::span<const std::string> targetSchemes, std::string_view callback);

  void Fields(FieldVisitor& f) override;

 private:
  struct Listener {
    Ref<const Object> owner;
    Handler handler;
  };

  void Initialize();
  Task<> Announce(ParsedData link);
  Task<> Offer(ParsedData link, Handler handler);

  std::vector<std::string> targetSchemes;  // what a link from the device has to begin with
  std::vector<ParsedData> collection;
  std::vector<Listener> onParsedData;
  bool isInitialized = false;
  bool isReady = false;
};

}  // namespace Qel
