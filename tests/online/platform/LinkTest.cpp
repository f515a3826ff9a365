/*
 * Checks how a link's query becomes keys and values, and how the receiver keeps links until a
 * handler deals with them. Links enter through the command line at Setup or through Receive, and a
 * handler's task tells by its result whether a link is done or goes back to waiting. The digits in
 * `offered` and Waiting() show the order on both sides.
 */
#include "engine/app/Application.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/task/Awaiters.h"
#include "online/platform/UrlSchemeReceiver.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using namespace testing;

TEST(ParsedDataTest, DecodesQueries) {
  // The fragment is cut off before the query is read, so "#?a=1" gives nothing. Keys that differ
  // only in case share one entry, joined by commas: a=1, a=2 and A=3 give "1,2,3". A value ends at
  // a second equals sign, so a=b=c gives "b".
  const std::pair<std::string, ParsedData::Values> cases[] = {
      {"?Type=InviteGame&FriendCode=AB12#x=y", {{"Type", "InviteGame"}, {"FriendCode", "AB12"}}},
      {"", {}},
      {"#?a=1", {}},
      {"?a=1&a=2&A=3&b=1,,2", {{"a", "1,2,3"}, {"b", "1,,2"}}},
      {"?alone&=1&&a=b=c&empty=", {{"a", "b"}, {"empty", ""}}},
      {"?k+%6B=x+y%2Bz%26%3D", {{"k k", "x y z&="}}},
      {"?a?=1&?b=2", {{"a", "1"}, {"?b", "2"}}},
      {"?name=ミカ%E3%83%9F&bad=%FF%G1%", {{"name", "ミカミ"}, {"bad", "\uFFFD%G1%"}}},
  };
  for (const auto& [rest, values] : cases) {
    const ParsedData link("jyrn://invite" + rest);
    EXPECT_EQ(link.data, values) << rest;
    EXPECT_EQ(link.raw, "jyrn://invite" + rest);
  }
}

class LinkTest : public EngineTest {
 protected:
  // Takes as many frames as the link's "n" says, and deals with it unless that is `declined`.
  UrlSchemeReceiver::Handler Handler(std::string declined = {}) {
    return [this, declined](ParsedData link) {
      offered += link.Get("n");
      // The inner lambda takes its strings as parameters, which the coroutine keeps; captures
      // would die with the lambda object at the first wait.
      return [](std::string n, std::string declined) -> Task<bool> {
        co_await NextFrame(std::stoi(n));
        co_return n != declined;
      }(link.Get("n"), declined);
    };
  }
  std::string Waiting() const {
    std::string numbers;
    for (const ParsedData& link : receiver->ToCollection()) numbers += link.Get("n");
    return numbers;
  }

  Ref<UrlSchemeReceiver> receiver =
      Instantiate(BuiltinAssets::I()->LoadNow<Template>("System/Managers/UrlSchemeReceiver.prefab"))
          ->Get<UrlSchemeReceiver>();
  std::string offered;
};

TEST_F(LinkTest, TheCommandLinesLinksWaitInOrderAndNonsenseCostsOnlyItself) {
  Application::I()->arguments = {"jyrn://invite?n=3", "https://other.example/?n=9", "jyrn://\xFF:?n=8",
                                 "https://jyrn.example/?n=1", "jyrn://invite?n=2"};
  receiver->Setup();
  // The second Setup must not queue the command line's links again.
  receiver->Setup();
  RunFrames();
  EXPECT_THAT(LogText(), HasSubstr("a link is ignored: the address has a bad"));
  // The same foreign host was dropped from the command line; here the second argument lets it in.
  receiver->Receive("https://other.example/?n=4", true);
  EXPECT_EQ(Waiting(), "3124");

  // All four are offered at once and leave the queue. Link 1 comes back when its task has ended by
  // declining it.
  receiver->ProcessParsedData(Handler("1"));
  EXPECT_EQ(offered, "3124");
  EXPECT_EQ(Waiting(), "");
  RunFrames(5);
  EXPECT_EQ(Waiting(), "1");
}

TEST_F(LinkTest, TheLastHandlerDecidesForAsLongAsItIsThere) {
  Own<Object> home = MakeOwn<Object>();
  receiver->AddOnParsedData(listener.Get(), Handler("1"));
  receiver->AddOnParsedData(home.Get(), Handler("2"));
  for (const char* link : {"jyrn://a?n=1", "jyrn://a?n=2"}) receiver->Receive(link, false);
  RunFrames(3);
  // Both handlers see each link, but only the later one's answer counts: it declines 2, and the
  // first one's refusal of 1 has no effect.
  EXPECT_EQ(offered, "1122");
  EXPECT_EQ(Waiting(), "2");

  // With one listener destroyed and the other removed, link 3 queues behind 2.
  home.Reset();
  receiver->RemoveOnParsedData(listener.Get());
  receiver->Receive("jyrn://a?n=3", false);
  EXPECT_EQ(Waiting(), "23");
}

TEST_F(LinkTest, AHandlerThatFailsLosesThatLinkAlone) {
  // std::stoi throws on "x", so that link fails with one error and isn't queued again.
  for (const char* link : {"jyrn://a?n=x", "jyrn://a?n=1"}) receiver->Receive(link, false);
  receiver->ProcessParsedData(Handler("1"));
  RunFrames(3);
  EXPECT_THAT(TakeErrors(), SizeIs(1));
  EXPECT_EQ(Waiting(), "1");
}

}  // namespace
}  // namespace Qel
