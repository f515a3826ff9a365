#include "tools/homeserver/Presents.h"

#include "proto/home.pb.h"

namespace Qel::Serving {

void SendPresent(Context& context, int64_t userId, const std::string& title, const std::string& caption,
                 const ::common::Reward& reward) {
  constexpr int64_t LifeSeconds = 30 * SecondsOfADay;
  ::Home::GetPresent::Present present;
  present.set_title(title);
  present.set_caption(caption);
  *present.mutable_reward() = reward;
  present.set_limitdate(context.site.clock.UnixTime() + LifeSeconds);
  context.store.Tables().Run("INSERT INTO presents (account, ends, bytes) VALUES (?, ?, ?)",
                             {userId, present.limitdate(), present.SerializeAsString()});
}

}  // namespace Qel::Serving
