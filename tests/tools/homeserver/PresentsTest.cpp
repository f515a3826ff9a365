/*
 * Puts presents straight into storage with SendPresent and then plays Mika's client, which lists,
 * opens and looks back at them through protocol calls. Results are checked in the answers and in
 * the stored user. Expiry comes from moving the service's clock on, not from waiting.
 */
#include <fmt/ranges.h>

#include "tests/proto/ReadRecord.h"
#include "tests/tools/homeserver/PlayersTest.h"
#include "tools/homeserver/Presents.h"

namespace Qel::Serving {
namespace {

using namespace std::literals;

class PresentsTest : public PlayersTest {
 protected:
  void Send(int64_t userId, const std::string& reward) {
    const auto content = ReadRecord<::common::Reward>(reward);
    EXPECT_TRUE(Do(service->Storage(), service->Place(),
                   [&](Context& context) { SendPresent(context, userId, "Title", "Caption", content); }));
  }

  ::Home::GetPresent::Res Box() { return mika.Send("getPresent {}").getpresent(); }
  ::Home::OpenPresent::Res Open(std::initializer_list<int64_t> ids) {
    return mika.Send(fmt::format("openPresent {{ presentId: [{}] }}", fmt::join(ids, ", "))).openpresent();
  }
};

TEST_F(PresentsTest, APresentIsReceivedOnceAndOnlyByItsOwner) {
  const int64_t dollars = User(mikasId).dollar();
  Send(mikasId, "dollar: 500");
  Send(rensId, "dollar: 700");
  ASSERT_EQ(Box().present_size(), 1);
  const int64_t id = Box().present(0).id();
  // The id is named twice but must pay its 500 once. Ren's present was sent right after Mika's, so
  // id + 1 is meant to hit it.
  const auto received = Open({id, id, id + 1, -1});
  EXPECT_THAT(received.receivedid(), testing::ElementsAre(id));
  EXPECT_EQ(received.reward().dollar(), dollars + 500);
  EXPECT_TRUE(received.reward().has_cregit() && received.reward().has_viplicense());
  EXPECT_EQ(Open({id}).receivedid_size(), 0);
  EXPECT_EQ(User(mikasId).dollar(), dollars + 500);
  EXPECT_EQ(Box().present_size(), 0);
  EXPECT_EQ(mika.Send("getPresentHistory {}").getpresenthistory().present(0).id(), id);
}

TEST_F(PresentsTest, AVaultWaitsForAFreeSlotUntilItExpires) {
  Send(mikasId, "vault { id: 1 count: 3 }");
  Send(mikasId, "vault { id: 1 count: 1 }");
  // The later present comes first in the box, so last is the vault with count 1 and last - 1 the
  // one with count 3. Those three leave no slot for a fourth.
  const int64_t last = Box().present(0).id();
  EXPECT_THAT(Open({last - 1, last}).receivedid(), testing::ElementsAre(last - 1));
  EXPECT_EQ(Box().present_size(), 1);
  service->Advance(24h * 31);
  EXPECT_EQ(Box().present_size(), 0);
  EXPECT_EQ(Open({last}).receivedid_size(), 0);
}

TEST_F(PresentsTest, TheHistoryHasItsLength) {
  for (int count = 0; count < 105; ++count) Send(mikasId, "dollar: 1");
  const auto box = Box();
  // Opens 105 presents one by one, of which the history keeps 100.
  for (const auto& present : box.present()) Open({present.id()});
  EXPECT_EQ(mika.Send("getPresentHistory {}").getpresenthistory().present_size(), 100);
}

}  // namespace
}  // namespace Qel::Serving
