/*
 * Plays a client that arranges what it owns (gangs, costumes, cards, magazines, settings, a name
 * and posters) and checks which requests the server takes. The tests mostly set up the account
 * through Change, send requests as mika, and read the outcome back from the store or from a new
 * login. Refusals are tested in lists through ExpectResult. Order within a test matters, because
 * some requests are refused at first and accepted once the state has changed.
 */
#include "tests/tools/homeserver/PlayersTest.h"

namespace Qel::Serving {
namespace {

using testing::ElementsAre;

class CollectionTest : public PlayersTest {
 protected:
  // All requests go to the same account one after another, so an accepted one would change the
  // ground for those after it. The text is printed on failure because the source line is the same
  // for the whole list.
  void ExpectResult(::enm::Result result, std::initializer_list<std::string_view> requests) {
    for (const std::string_view request : requests) EXPECT_EQ(mika.ResultOf(std::string(request)), result) << request;
  }
};

TEST_F(CollectionTest, ThePlayerSeesTheGangAndItsClothesEverywhere) {
  constexpr int Second = 2;
  Change(mikasId, [](Assets& assets) { assets.GiveGang(Second); });
  EXPECT_EQ(mika.ResultOf(fmt::format("setMainGang {{ gangId: {} }}", Second)), ::enm::SUCCESS);
  // One request has to change both places that name the main gang.
  EXPECT_EQ(User(mikasId).maincaractor().id(), Second);
  EXPECT_EQ(User(mikasId).profile().gangid(), Second);

  // Gang 2 gives the parts 200101 and 210101, then six zeros for slots left empty. The list names
  // all eight slots.
  EXPECT_EQ(mika.ResultOf(fmt::format("setCostume {{ gangId: {0} costumeIndex: 1 costume {{ index: 1 partsId: "
                                      "[{0}00101, {0}10101, 0, 0, 0, 0, 0, 0] }} }}",
                                      Second)),
            ::enm::SUCCESS);
  EXPECT_EQ(User(mikasId).maincaractor().costume().partsid(0), Second * 100'000 + 101);
  EXPECT_EQ(mika.LogIn().login().user().maincaractor().costume().index(), 1);
}

TEST_F(CollectionTest, ACostumeHasOnlyOwnedPartsInTheirSlots) {
  // Gang 12 is not owned, and a missing id reads as 0. A list of one part is too short. Part
  // 110101 stands in the first slot, though its kind belongs in the second, and 1200101 is a part
  // of gang 12.
  ExpectResult(::enm::ERROR_BAD_PARAMERTER,
               {"setMainGang { gangId: 12 }", "setMainGang {}", "setCostume { gangId: 12 }",
                "setCostume { gangId: 1 costumeIndex: 1 }", "setCostume { gangId: 1 costumeIndex: -1 }",
                "setCostume { gangId: 1 costume { partsId: [100101] } }",
                "setCostume { gangId: 1 costume { partsId: [110101, 0, 0, 0, 0, 0, 0, 0] } }",
                "setCostume { gangId: 1 costume { partsId: [100201, 0, 0, 0, 0, 0, 0, 0] } }",
                "setCostume { gangId: 1 costume { partsId: [1200101, 0, 0, 0, 0, 0, 0, 0] } }",
                "setCostume { gangId: 1 costume { index: 2 partsId: [0, 0, 0, 0, 0, 0, 0, 0] } }",
                "setCostume { gangId: 1 costume { index: -1 partsId: [0, 0, 0, 0, 0, 0, 0, 0] } }"});
  // No refused request may have added a costume on the way.
  EXPECT_EQ(AssetsOf(mikasId).FindGang(1)->costume_size(), 1);
}

TEST_F(CollectionTest, ABoostEndsAtALevelThatTheCardMayReach) {
  Change(mikasId, [](Assets& assets) { assets.User().set_dollar(100'000); });
  // Experience has to end exactly at a level, so 601 is refused where 600 would pass. The largest
  // int64 value would overflow if anything were added to it, and a missing toExp reads as 0.
  ExpectResult(::enm::ERROR_BAD_PARAMERTER,
               {"boostBullet { bulletId: 1 toExp: 601 currentDollar: 100000 }",
                "boostBullet { bulletId: 1 toExp: 57750 currentDollar: 100000 }",  // level 11 needs more copies
                "boostBullet { bulletId: 1 toExp: 9223372036854775807 currentDollar: 100000 }",
                "boostBullet { bulletId: 1 toExp: -600 currentDollar: 100000 }",
                "boostBullet { bulletId: 1 currentDollar: 100000 }",
                "boostBullet { bulletId: 44 toExp: 600 currentDollar: 100000 }"});
  // Here the request is well formed, but the client's idea of its dollars or of the card's
  // experience differs from the store, which has its own error.
  ExpectResult(::enm::ERROR_DATA_MISMATCH,
               {"boostBullet { bulletId: 1 toExp: 600 currentDollar: 900000 }",
                "boostBullet { bulletId: 1 fromExp: 600 toExp: 1950 currentDollar: 100000 }"});
  // The experience is paid one for one: 100,000 - 45,000 leaves 55,000 dollars.
  EXPECT_EQ(mika.ResultOf("boostBullet { bulletId: 1 toExp: 45000 currentDollar: 100000 }"), ::enm::SUCCESS);
  EXPECT_EQ(User(mikasId).dollar(), 55'000);
  EXPECT_EQ(mika.LogIn().login().user().mainbullet(0).exp(), 45'000);
  // One dollar less than the 600 needed. The request states the true 599, so the shortage is its
  // only fault.
  Change(mikasId, [](Assets& assets) { assets.User().set_dollar(599); });
  ExpectResult(::enm::ERROR_SHORT_DOLLAR, {"boostBullet { bulletId: 2 toExp: 600 currentDollar: 599 }"});
}

TEST_F(CollectionTest, AMagazineHoldsFourDifferentOwnedCards) {
  Change(mikasId, [](Assets& assets) { assets.GiveCard(7, 2); });
  const auto magazine = [](int index, std::array<int, 4> cards) {
    std::string text = fmt::format("setMagazine {{ magazine {{ idx: {} ", index);
    // The slots are written from last to first, so the server has to go by the position field and
    // not by the order in the list.
    for (int slot = 3; slot >= 0; --slot)
      text += fmt::format("loadedBullet {{ position: {} bulletId: {} }} ", slot, cards[slot]);
    return text + "} }";
  };
  // Magazine 2 is accepted below, so 3 is the first index past the end. Card 3 twice and the
  // unowned card 8 are refused. Making magazine 2 the main one fails only because it is still
  // empty; the same request succeeds once it is filled.
  ExpectResult(::enm::ERROR_BAD_PARAMERTER,
               {magazine(3, {1, 2, 3, 4}), magazine(-1, {1, 2, 3, 4}), magazine(0, {1, 2, 3, 3}),
                magazine(0, {1, 2, 3, 8}), "setMagazine { magazine {} }", "setMainMagazine { magazineIdx: 3 }",
                "setMainMagazine { magazineIdx: -1 }", "setMainMagazine { magazineIdx: 2 }"});
  EXPECT_EQ(mika.ResultOf(magazine(2, {7, 3, 2, 1})), ::enm::SUCCESS);
  EXPECT_EQ(mika.ResultOf("setMainMagazine { magazineIdx: 2 }"), ::enm::SUCCESS);
  // The login lists the main magazine by position: card 7 at 0 and card 1 at 3, although they were
  // sent in reverse.
  const auto cards = mika.LogIn().login().user().mainbullet();
  ASSERT_EQ(cards.size(), 4);
  EXPECT_EQ(cards[0].ShortDebugString(), "bulletId: 7 count: 2");
  EXPECT_EQ(cards[3].bulletid(), 1);
}

TEST_F(CollectionTest, OnlyKnownSettingsPhrasesAndLessonsAreKept) {
  // One unknown lesson refuses the whole list. Two phrases without an index both mean slot 0,
  // which may be set only once per request. Slot 6 is past the end, as slot 5 is accepted below.
  ExpectResult(
      ::enm::ERROR_BAD_PARAMERTER,
      {"setConfig { appConfig { type: 77 } }", "setTutorial { tutorialId: [10, 77] }",
       "setBattleChat { battleChat { id: 1 } battleChat { id: 2 } }", "setBattleChat { battleChat { id: 9999 } }",
       "setBattleChat { battleChat { index: 6 id: 1 } }", "setBattleChat { battleChat { type: EMOTION id: 99 } }"});
  EXPECT_EQ(mika.ResultOf("setBattleChat { battleChat { id: 2 } battleChat { index: 5 type: EMOTION id: 3 } }"),
            ::enm::SUCCESS);
}

TEST_F(CollectionTest, WhatTheTablesNoLongerHaveIsLeftOut) {
  // The store may hold ids that the tables lack, here a card, a ticket and a loaded card. Answers
  // have to skip them instead of failing.
  Change(mikasId, [](Assets& assets) {
    assets.GiveCard(999, 1);
    assets.GiveTickets(99, 1);
    assets.Magazines().mutable_magazine(0)->mutable_loadedbullet(0)->set_bulletid(999);
  });
  EXPECT_EQ(mika.Send("getBullet {}").getbullet().bullet_size(), 4);
  EXPECT_EQ(mika.Send("getTicket {}").getticket().ticket_size(), 0);
  EXPECT_EQ(mika.LogIn().login().user().mainbullet_size(), 3);
}

TEST_F(CollectionTest, ANameIsFreeOnceInThirtyDays) {
  const std::string paid =
      "changeProfile { changeName { name: 'Aki' bill { billCredit { price { charged: 100 } } } } }";
  // Enough for one paid change at 100, which leaves 50.
  Change(mikasId, [](Assets& assets) { assets.User().mutable_credit()->set_charged(150); });
  EXPECT_EQ(mika.ResultOf("changeProfile { changeName { name: 'Yuki' } iconId: 5 }"), ::enm::SUCCESS);
  // The free change was used by the request before, so a second one without a bill is refused and
  // the name stays.
  EXPECT_EQ(mika.ResultOf("changeProfile { changeName { name: 'Aki' } }"), ::enm::ERROR_DATA_MISMATCH);
  EXPECT_EQ(User(mikasId).profile().name(), "Yuki");
  EXPECT_EQ(mika.ResultOf(paid), ::enm::SUCCESS);
  EXPECT_EQ(User(mikasId).credit().charged(), 50);
  service->Advance(std::chrono::days(30));
  EXPECT_EQ(mika.ResultOf("changeProfile { changeName { name: 'Rin' } }"), ::enm::SUCCESS);
  ExpectResult(::enm::ERROR_BAD_PARAMERTER,
               {"changeProfile { changeName {} }", "changeProfile { changeName { name: '123456789' } }",
                "changeProfile { iconId: 14 }", "changeProfile { iconId: 999 }", "changeProfile { iconId: -1 }"});
  // The icon from the first request has outlived the later changes of name alone, and the refused
  // icons left no trace.
  const auto profile = mika.Send("getProfile {}").getprofile();
  EXPECT_EQ(profile.currentprofile().ShortDebugString(), "playerName: \"Rin\" iconId: 5");
}

TEST_F(CollectionTest, APosterKeepsWhatItMayShow) {
  EXPECT_EQ(mika.Send("getGangProfile {}").getgangprofile().gangprofile_size(), 1);
  EXPECT_EQ(mika.ResultOf("setGangProfile { gangId: 1 poseInfo { poseId: 2 scale: 1.5 } backgroundInfo "
                          "{ backgroundId: 2 } iconInfo { iconId: 3 } stampInfo { stampId: 8 position { x: 4 } } }"),
            ::enm::SUCCESS);
  const auto poster = mika.Send("getGangProfile {}").getgangprofile().gangprofile(0);
  EXPECT_EQ(poster.poseinfo().scale(), 1.5);
  EXPECT_EQ(poster.stampinfo(0).position().x(), 4);
  EXPECT_EQ(poster.gang().costume().partsid_size(), 8);

  // The closing brace is left out, so that each case can add its own pieces and then close the
  // request.
  const std::string start = "setGangProfile { gangId: 1 backgroundInfo { backgroundId: 1 } ";
  std::string stickers;
  for (int count = 0; count < 501; ++count) stickers += "stampInfo { stampId: 1 } ";
  // A poster needs a pose. Comparisons with nan are false, so a plain test for too small or too
  // large would let it through. Pose 5 and sticker 9 are refused here only for want of rank.
  ExpectResult(
      ::enm::ERROR_BAD_PARAMERTER,
      {start + "}", start + "poseInfo { poseId: 5 } }", start + "poseInfo { poseId: 1 scale: nan } }",
       start + "poseInfo { poseId: 1 } stampInfo { stampId: 1 rotation: inf } }",
       start + "poseInfo { poseId: 1 } stampInfo { stampId: 9 } }", start + "poseInfo { poseId: 1 } " + stickers + "}",
       "setGangProfile { gangId: 12 poseInfo { poseId: 1 } backgroundInfo { backgroundId: 1 } }"});

  // Some pieces belong to those who have reached a rank.
  Change(mikasId, [](Assets& assets) { assets.User().mutable_battlerank()->set_bestrankid(105); });
  // The same pose 5 and sticker 9 that were refused above are now offered and accepted.
  EXPECT_THAT(mika.Send("getGangProfile {}").getgangprofile().stampid(), ElementsAre(9));
  EXPECT_EQ(mika.ResultOf(start + "poseInfo { poseId: 5 } stampInfo { stampId: 9 } }"), ::enm::SUCCESS);
}

}  // namespace
}  // namespace Qel::Serving
