/*
 * Turns three amounts into one captioned reward: credits win over dollars, and dollars over the
 * ticket, so several filled columns still give one thing.
 */
#include "tools/homeserver/RowReward.h"

#include "proto/tables/Ticket.pb.h"
#include "tools/homeserver/Rows.h"
#include "tools/homeserver/Texts.h"

namespace Qel::Serving {

::common::Reward MakeReward(const Site& site, int credits, int dollars, int ticketId) {
  ::common::Reward reward;
  if (credits > 0) {
    reward.mutable_cregit()->set_free(credits);
    reward.set_caption(Texts(site).Get("REWARD_CREDITS", credits));
  } else if (dollars > 0) {
    reward.set_dollar(dollars);
    reward.set_caption(Texts(site).Get("REWARD_DOLLARS", dollars));
  } else {
    // Also reached when all three are zero: RowOf then looks for ticket 0 and refuses the call if
    // there is none.
    reward.mutable_ticket()->set_id(ticketId);
    reward.mutable_ticket()->set_count(1);
    reward.set_caption(Texts(site, "TextTicket").Get(RowOf<::Ticket::Store>(site, ticketId).name()));
  }
  return reward;
}

}  // namespace Qel::Serving
