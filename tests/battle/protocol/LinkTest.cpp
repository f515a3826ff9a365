#include <gmock/gmock.h>

#include "battle/protocol/Messages.h"
#include "battle/protocol/link/BatchWindow.h"
#include "battle/protocol/link/ClientLink.h"
#include "battle/protocol/link/PlayerUpdateBatcher.h"
#include "battle/protocol/link/ServerLink.h"
#include "engine/object/Own.h"

namespace Qel::Packet {
namespace {

using testing::ElementsAre;

class Links : public testing::Test {
 protected:
  Links() {
    server->Attach(*client);
    server->LetIn(LocalConnection);
  }

  void Exchange() {
    server->DrainLocal();
    client->DrainLocal();
  }

  Own<ServerLink> server = MakeOwn<ServerLink>(8);
  Own<ClientLink> client = MakeOwn<ClientLink>(8);
  std::vector<int> heard;
};

TEST_F(Links, TheLoopbackKeepsTheOrderAndHoldsWhatIsSentMeanwhile) {
  server->On<ChatRequest>([&](ConnectionId from, const ChatRequest& request) {
    EXPECT_EQ(from, LocalConnection);
    server->Broadcast(Chat{.chatId = request.chatId});
    client->Send(ChatRequest{.chatId = request.chatId + 10});
  });
  client->On<Chat>([&](const Chat& chat) { heard.push_back(chat.chatId); });
  client->Send(ChatRequest{.chatId = 1});
  client->Send(ChatRequest{.chatId = 2});
  Exchange();
  EXPECT_THAT(heard, ElementsAre(1, 2));
  Exchange();
  server->DiscardLocal();
  Exchange();
  EXPECT_THAT(heard, ElementsAre(1, 2, 11, 12));
}

TEST_F(Links, WhatCannotBeHandledIsCountedAndTheNextFrameIsHandled) {
  server->On<PlayerUpdate>([&](ConnectionId, const PlayerUpdate& update) {
    if (update.isDeadLeaveRoom) throw std::runtime_error("expected by the test");
    heard.push_back(update.key->emotionId);
  });
  const KeyInput key{.emotionId = 7};
  client->Send(PlayerUpdate{});
  client->Send(PlayerUpdate{.position = Pack(Qel::Vec3(0, 70000, 0)), .key = key});
  client->Send(PlayerUpdate{.key = KeyInput{.screenDistance = NAN}});
  server->Receive(LocalConnection, {});
  client->Send(LeaveRequest{});
  server->Receive(LocalConnection, Bytes{0x0A});
  client->Send(WorldSnapshotACK{.frame = 5});  // goes twice
  server->Receive(99, Bytes{0x16, 0, 0});
  client->Send(PlayerUpdate{.isDeadLeaveRoom = true});
  client->Send(PlayerUpdate{.key = key});
  Exchange();
  EXPECT_THAT(heard, ElementsAre(7));
  EXPECT_EQ(server->Dropped(), (DropCounts{.malformed = 4, .unhandled = 2, .refused = 3, .failed = 1}));
}

TEST_F(Links, AThousandJoinsGetAFewAnswers) {
  server->On<JoinRequest>([&](ConnectionId, const JoinRequest&) { heard.push_back(1); });
  for (int count = 0; count < 1000; ++count) client->Send(JoinRequest{});
  Exchange();
  EXPECT_EQ(std::ssize(heard), ServerLink::MaxJoinsPerConnection);
  EXPECT_EQ(server->Dropped().refused, 1000 - heard.size());
}

TEST_F(Links, DamagesGoTwiceAndCountOnce) {
  BatchWindow window;
  client->On<Damages>([&](const Damages& damages) { heard.push_back(window.Accept(damages.frame)); });
  server->Send(LocalConnection, Damages{.frame = 1});
  server->BeginBundle();
  server->Send(LocalConnection, Damages{.frame = 2});
  server->SendBundle();
  Exchange();
  EXPECT_THAT(heard, ElementsAre(true, false, true));
  server->BeginBundle();
  server->SendBundle();
  Exchange();
  EXPECT_THAT(heard, ElementsAre(true, false, true, false));
}

TEST(BatchWindow, RemembersTheNewestAndThe31BeforeIt) {
  const std::pair<int32_t, bool> arrivals[] = {
      {1, true},  {3, true},   {1, false}, {2, true},  {34, true},        {3, false},        {4, true},
      {66, true}, {34, false}, {35, true}, {36, true}, {INT32_MAX, true}, {INT32_MIN, false}};
  BatchWindow window;
  for (const auto& [batch, isAccepted] : arrivals) EXPECT_EQ(window.Accept(batch), isAccepted) << batch;
}

TEST_F(Links, UpdatesGoAtTheIntervalOrWhenAnInputFlagChanges) {
  server->On<PlayerUpdates>(
      [&](ConnectionId, const PlayerUpdates& batch) { heard.push_back(std::ssize(batch.playerUpdates)); });
  PlayerUpdateBatcher batcher(1);
  KeyInput key{.flag = static_cast<int32_t>(KeyFlag::InputWalk)};
  for (int frame = 1; frame <= 6; ++frame) {
    key.screenDistance += 1;
    SetFlag(key.flag, KeyFlag::Reload, frame == 6);
    batcher.Add({.key = key});
    batcher.Step(0.25f, *client);
  }
  batcher.Step(0.75f, *client);
  batcher.Step(0.25f, *client);
  Exchange();
  EXPECT_THAT(heard, ElementsAre(4, 2, 0));
}

TEST_F(Links, ALocalPeerThatIsGoneTakesNothing) {
  server = {};
  EXPECT_EQ(client->Send(ChatRequest{}), 0u);
}

TEST_F(Links, AnUpdateThatIsNotFiniteIsLeftOutOfItsBatch) {
  server->On<PlayerUpdates>([&](ConnectionId, const PlayerUpdates& batch) {
    for (const auto& update : batch.playerUpdates) heard.push_back(update->localTimeCount);
  });
  PlayerUpdateBatcher batcher(1);
  batcher.Add({.localTimeCount = 1});
  batcher.Add({.localTimeCount = 2, .key = KeyInput{.screenDistance = NAN}});
  batcher.Add({.localTimeCount = 3, .position = Pack(Qel::Vec3(0, INFINITY, 0))});
  batcher.Add({.localTimeCount = 4, .position = Pack(Qel::Vec3(65000))});
  batcher.Step(1, *client);
  Exchange();
  EXPECT_THAT(heard, ElementsAre(1, 4));

  // The server doesn't rely on the client for that.
  PlayerUpdates batch;
  batch.playerUpdates.push_back(PlayerUpdate{.localTimeCount = 5, .key = KeyInput{.screenDistance = NAN}});
  batch.playerUpdates.push_back(PlayerUpdate{.localTimeCount = 6});
  client->Send(batch);
  Exchange();
  EXPECT_THAT(heard, ElementsAre(1, 4, 6));
}

}  // namespace
}  // namespace Qel::Packet
