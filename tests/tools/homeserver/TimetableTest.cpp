/*
 * Checks when the service runs the step of a stored group, and what is left when that step fails.
 * Ring, the step used here, pushes the number in the record, raises it by one and makes the group
 * due again four seconds later. The numbers in the pushes thus tell how often it has run.
 */
#include "proto/common.pb.h"
#include "tests/tools/homeserver/Lobby.h"

namespace Qel::Serving {
namespace {

using namespace std::literals;
using testing::ElementsAre;

// A group that pushes its number each time that it is due, and fails if that is negative.
void Ring(Context& context, Group<::common::Gangster>& group) {
  ::Push push;
  // The push goes out before the check for a negative number, so that a failing step has something
  // to be discarded.
  push.mutable_matchingcanceled()->set_matchingticket(std::to_string(group.record.gangid()));
  context.outbox.Push(group.id, push);
  if (group.record.gangid() < 0) throw std::runtime_error("fails");
  group.record.set_gangid(group.record.gangid() + 1);
  group.due = context.site.clock.Now() + 4s;
  context.store.Save(group, std::array{group.id});
}

const Domain bells([](Handlers& handlers) { handlers.AddStep(Ring); });

class TimetableTest : public Lobby {
 protected:
  // Stores the group directly, with the wait counted from the service's clock.
  void Save(int number, Clock::Duration wait) {
    Group<::common::Gangster> group{.id = userId, .due = service->Place().clock.Now() + wait};
    group.record.set_gangid(number);
    service->Storage().Save(group, std::array{userId});
  }

  const int64_t userId = NewDevice().Join();
};

TEST_F(TimetableTest, AGroupsStepRunsWhenItIsDueAlsoAfterARestart) {
  const Clock::Duration due = service->Place().clock.Now() + 10s;
  Save(1, 10s);
  service->Advance(9s);
  EXPECT_THAT(PushesTo(userId), ElementsAre());
  Restart();  // which sets the clock to the real time
  // The due time is stored as a point in time, so the remaining wait is worked out afresh from the
  // new clock.
  service->Advance(due - service->Place().clock.Now());
  EXPECT_THAT(PushesTo(userId), ElementsAre("matchingCanceled { matchingTicket: \"1\" }"));
  service->Advance(4s);
  EXPECT_THAT(PushesTo(userId), ElementsAre("matchingCanceled { matchingTicket: \"2\" }"));
}

TEST_F(TimetableTest, NobodyWaitsLongerBecauseTheClockWentBack) {
  // No step here plans that far ahead, so a group due in 24 hours is run at once.
  Save(1, 24h);
  service->Advance(1ms);
  EXPECT_EQ(PushesTo(userId).size(), 1);
}

TEST_F(TimetableTest, AStepThatFailsLeavesNothingAndIsTriedAgainLater) {
  Save(-1, 1s);
  service->Advance(1s);
  EXPECT_TRUE(pushes.empty());
  const Clock::Duration now = service->Place().clock.Now();
  // The failed group stays stored and is put off by one minute.
  EXPECT_EQ(service->Storage().NextDue(now), now + 1min);
}

}  // namespace
}  // namespace Qel::Serving
