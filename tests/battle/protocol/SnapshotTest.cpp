#include <gtest/gtest.h>

#include "battle/protocol/MessageUtility.h"
#include "battle/protocol/snapshot/SnapshotReceiver.h"
#include "battle/protocol/snapshot/SnapshotSender.h"
#include "tests/battle/protocol/FilledRecords.h"
#include "tools/wiretrial/TestWorld.h"

namespace Qel::Packet {
namespace {

class Snapshots : public testing::Test {
 protected:
  static constexpr size_t HistorySize = 4;

  WorldSnapshotDiff NextDiff() {
    world.Step();
    return *sender.MakeDiff(world.Snapshot());
  }
  // Sends the next frame and has it acknowledged.
  void Synchronise() {
    ASSERT_TRUE(receiver.Rebuild(NextDiff()) == world.Snapshot());
    ASSERT_TRUE(sender.Acknowledge(world.Frame()));
  }
  // Returns false if it leaves the next frame out, which comes 50 ms after the last.
  bool SendNext(SnapshotSender& sender) {
    world.Step();
    now += std::chrono::milliseconds(50);
    return !sender.ShouldSkip(world.Frame(), now) && sender.MakeDiff(world.Snapshot());
  }
  Bytes NextFrame() { return ToBytes(MessageUtility::Write(writer, NextDiff())); }
  static Shared<WorldSnapshot> Rebuild(SnapshotReceiver& receiver, ByteView frame) {
    return receiver.Rebuild(*MessageUtility::Read<WorldSnapshotDiff>(ToBytes(frame)));
  }

  TestWorld world;
  SnapshotSender sender{HistorySize};
  SnapshotReceiver receiver{HistorySize};
  BitWriter writer;
  SnapshotSender::Clock::time_point now;
};

TEST_F(Snapshots, EveryFieldOfEveryRecordArrives) {
  WorldSnapshot changed = Filled<WorldSnapshot>(1000);
  changed.frame = 2;
  for (const Shared<WorldSnapshot> snapshot : {Filled<WorldSnapshot>(), changed, WorldSnapshot{.frame = 3}}) {
    EXPECT_TRUE(receiver.Rebuild(*sender.MakeDiff(snapshot)) == snapshot);
    sender.Acknowledge(snapshot->frame);
  }
}

TEST_F(Snapshots, ADeltaFrameOfTheTestWorldStaysUnder450Bytes) {
  Synchronise();
  while (world.Frame() < 300) {
    world.Move();
    ASSERT_LT(MessageUtility::Write(writer, *sender.MakeDiff(world.Snapshot())).size(), 450u);
    sender.Acknowledge(world.Frame());
  }
}

TEST_F(Snapshots, TheBaselineIsTheHighestAcknowledgedFrameWhileTheHistoryHoldsIt) {
  EXPECT_EQ(NextDiff().baselineFrame, 0);
  EXPECT_EQ(NextDiff().baselineFrame, 0);
  const int32_t frame = world.Frame();
  EXPECT_TRUE(sender.Acknowledge(frame));
  EXPECT_TRUE(sender.Acknowledge(frame - 1));
  for (size_t count = 0; count < HistorySize; ++count) EXPECT_EQ(NextDiff().baselineFrame, frame);
  EXPECT_EQ(NextDiff().baselineFrame, 0);
  EXPECT_TRUE(sender.Acknowledge(frame)) << "late, but honest";
}

TEST_F(Snapshots, AnAcknowledgementOfAFrameNeverSentChangesNothing) {
  EXPECT_FALSE(sender.Acknowledge(0));
  Synchronise();
  const int32_t frame = world.Frame();
  world.Step();
  NextDiff();
  for (const int32_t unsent : {INT32_MIN, 0, frame - 1, frame + 1, frame + 3, INT32_MAX}) {
    EXPECT_FALSE(sender.Acknowledge(unsent)) << unsent;
  }
  EXPECT_EQ(NextDiff().baselineFrame, frame);
}

TEST_F(Snapshots, AClientGetsFewerWhileItAnswersLaterThanUsual) {
  constexpr int32_t Usual = 12, Never = 9999;
  SnapshotSender sender(64);
  // Of so many frames. The client answers each after `delay` more.
  const auto countSent = [&](int frames, int32_t delay) {
    int count = 0;
    for (; frames > 0; --frames) {
      sender.Acknowledge(world.Frame() + 1 - delay);
      count += SendNext(sender);
    }
    return count;
  };
  EXPECT_EQ(countSent(Usual, Usual), 1) << "the first is whole, and large";
  countSent(Usual, Usual);
  EXPECT_EQ(countSent(100, Usual), 100) << "a distant client isn't slow";
  sender.Acknowledge(world.Frame() - 1);
  now += std::chrono::seconds(3);
  EXPECT_EQ(countSent(Usual, Never), Usual) << "the server has paused, and the last one before that got lost";
  EXPECT_EQ(countSent(100, Usual), 100);

  countSent(10, Usual + 6);
  EXPECT_LT(countSent(20, Usual + 3), 10) << "a queue has to drain";
  countSent(20, Usual);
  const int sent = countSent(50, Usual + 10);
  EXPECT_GT(sent, 5);
  EXPECT_LT(sent, 30);
  now += std::chrono::seconds(1);  // a pause doesn't make the former way any younger
  countSent(70, Usual + 10);
  EXPECT_EQ(countSent(100, Usual + 10), 100) << "the way has become longer";

  const int inSilence = countSent(20, Never);
  EXPECT_GT(inSilence, 5) << "an interrupted line may be back at any time";
  EXPECT_LT(inSilence, 15);
  countSent(200, Never);
  EXPECT_LT(countSent(1000, Never), 5) << "whole ones would pile up";
}

TEST_F(Snapshots, AClientWhoseWayGetsLongerSoonHasAllAgainAlsoIfTheServerStutters) {
  SnapshotSender sender(64);
  std::deque<std::pair<SnapshotSender::Clock::time_point, int32_t>> answers;
  const auto countSent = [&](int frames, std::chrono::milliseconds way) {
    int count = 0;
    for (int i = 1; i <= frames; ++i) {
      if (i % 60 == 0) now += std::chrono::milliseconds(150);
      for (; !answers.empty() && answers.front().first <= now; answers.pop_front())
        sender.Acknowledge(answers.front().second);
      if (!SendNext(sender)) continue;
      ++count;
      answers.emplace_back(now + way, world.Frame());
    }
    return count;
  };
  countSent(200, std::chrono::milliseconds(70));
  EXPECT_LT(countSent(200, std::chrono::milliseconds(350)), 190);
  EXPECT_EQ(countSent(200, std::chrono::milliseconds(350)), 200);
}

TEST_F(Snapshots, AnyAnswerEndsTheWaitForTheFirstOneAndASilenceBeginsAnother) {
  EXPECT_TRUE(SendNext(sender));
  const int32_t first = world.Frame();
  while (!SendNext(sender)) continue;
  sender.Acknowledge(first);  // the answer to the second one gets lost
  EXPECT_TRUE(SendNext(sender));

  int count = 0;
  for (int frame = 0; frame < 1000; ++frame) count += SendNext(sender);
  EXPECT_LT(count, 50);
}

TEST_F(Snapshots, AFrameThatIsSentAgainKeepsItsContent) {
  const Shared<WorldSnapshot> neverSent = world.Snapshot();
  NextDiff();
  EXPECT_TRUE(receiver.Rebuild(*sender.MakeDiff(world.SeenBy(ParticipantType::Audience))) == world.Snapshot());
  EXPECT_EQ(sender.MakeDiff(neverSent), nullptr);
}

TEST_F(Snapshots, TheClientDropsWhatIsLateOrHasNoBaseline) {
  Synchronise();
  const WorldSnapshotDiff late = NextDiff();
  const WorldSnapshotDiff newer = NextDiff();
  for (size_t copies = 0; copies < 2 * HistorySize; ++copies) EXPECT_TRUE(receiver.Rebuild(newer));
  EXPECT_FALSE(receiver.Rebuild(late));
  EXPECT_TRUE(receiver.Rebuild(NextDiff())) << "the copies must not push the baseline out";
  EXPECT_FALSE(SnapshotReceiver(HistorySize).Rebuild(newer));
  EXPECT_THROW(receiver.Rebuild({.frame = world.Frame() + 1}), PacketError) << "no delta";
}

TEST_F(Snapshots, NoPrefixOfAFrameTouchesTheWorld) {
  Synchronise();
  const Shared<WorldSnapshot> before = world.Snapshot();
  const Bytes frame = NextFrame();
  for (size_t size = 0; size < frame.size(); ++size) {
    EXPECT_THROW(Rebuild(receiver, ByteView(frame).first(size)), PacketError);
  }
  EXPECT_TRUE(receiver.Newest() == before);
  EXPECT_TRUE(Rebuild(receiver, frame) == world.Snapshot());
}

// The transport's checksum keeps these out. Should one get through, a changed value can't be told from a true one.
TEST_F(Snapshots, NoFlippedBitHarmsTheBaselineOrMovesTheFrameNumber) {
  Synchronise();
  const Shared<WorldSnapshot> before = world.Snapshot();
  const Bytes frame = NextFrame();
  for (size_t bit = 0; bit < frame.size() * 8; ++bit) {
    Bytes damaged = frame;
    damaged[bit / 8] ^= 1 << bit % 8;
    SnapshotReceiver victim = receiver;
    try {
      if (const auto snapshot = Rebuild(victim, damaged)) ASSERT_EQ(snapshot->frame, world.Frame());
    } catch (const PacketError&) {
      ASSERT_EQ(&*victim.Newest(), &*receiver.Newest());
    }
  }
  EXPECT_TRUE(receiver.Newest() == before);
}

TEST_F(Snapshots, ANaNOfTheServerArrivesAsZeroAndAnyOtherIsRefused) {
  const auto withItemAt = [](float x, float y) {
    return Shared(WorldSnapshot{.frame = 1, .itemSyncs = {ItemSync{.position = Pack(Qel::Vec3(x, y, 0))}}});
  };
  WorldSnapshotDiff forged{.frame = 1};
  WriteDelta(writer, {}, withItemAt(NAN, 0));
  writer.CopyTo(forged.delta);
  EXPECT_THROW(receiver.Rebuild(forged), PacketError);
  EXPECT_TRUE(receiver.Rebuild(*sender.MakeDiff(withItemAt(NAN, -1e6))) == withItemAt(0, -INFINITY));
}

}  // namespace
}  // namespace Qel::Packet
