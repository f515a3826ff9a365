#pragma once

#include <map>
#include <string>

#include "core/IGameSystem.h"
#include "core/Singleton.h"
#include "engine/platform/IAttributionService.h"

namespace Qel {

enum class AdjustEventId : int {
  Tutorial = 1,
  Purchase = 2,
  Rank_Silver = 10,
  Rank_Gold = 11,
  Rank_Platinum = 12,
  Rank_Black = 13,
};

// Reports a few milestones, and every purchase, to the attribution service. One of the managers. An event without a
// token is dropped, as are all before the set-up and in a build without an app token.
class AdjustManager : public Singleton<AdjustManager>, public IGameSystem {
 public:
  void Setup() override;
  bool IsReady() const override { return isReady; }

  // For all events but Purchase, which it ignores.
  void SendEvent(AdjustEventId id);
  // In yen.
  void SendPurchase(double price);

  void Fields(FieldVisitor& f) override;

 private:
  void Track(AdjustEventId id, std::optional<AttributionEvent::Revenue> revenue);

  AttributionConfig adjust;
  std::map<std::string, std::string, std::less<>> adjustCodeMap;  // the tokens, by the events' names
  bool isReady = false;
  bool isStarted = false;
};

}  // namespace Qel
