#pragma once

#include <memory>

#include "core/ReactiveProperty.h"
#include "core/Singleton.h"
#include "online/net/HomeRequestOption.h"
#include "online/user/IHomeSystem.h"
#include "proto/Forward.h"

namespace Qel {

// What waits for the player: presents, rewards, messages and new draws. Whoever shows a badge listens to ReactiveBadge.
// One of the home's managers.
class HomeBadgeManager final : public Singleton<HomeBadgeManager>, public IHomeSystem {
 public:
  Task<> Setup() override;
  bool IsReady() const override { return ready; }

  // Asks the home server. The home does so when it opens, and at every badge push; whoever has changed something calls
  // it too. The player goes on meanwhile and hears of no failure, unless the option of a flow that waits for it says
  // so.
  Task<> GetAndPublish(HomeRequestOption option = HomeRequestOption::InBackground());
  // Whether the last request has failed.
  bool IsOutdated() const { return isOutdated; }

  // Null until the first answer for this account. Every answer is published, also one that changes nothing.
  ReactiveProperty<std::shared_ptr<const ::Home::GetBadge_Res>> ReactiveBadge;

 private:
  // Many pushes during one request lead to only one more, as what the player asks for would wait for all of them.
  Task<> Follow();

  Task<> following;
  bool hasNews = false;
  bool ready = false;
  bool isOutdated = false;
};

}  // namespace Qel
