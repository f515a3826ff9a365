/*
 * Runs servers and clients of the datagram network in one process, over real loopback sockets, and
 * checks what arrives when the line between them is bad. An End wraps a provider and stores the
 * events it raises in lists. The fixture owns the Ends and a relay that stands before the server
 * and loses, delays, doubles or damages datagrams as its faults say. RunUntil updates the relay
 * and the Ends in turn until the lists show what a test waits for. steady_clock::now is replaced
 * at the bottom, so SteppedClock can hold time still.
 */
#include <ctime>
#include <list>
#include <thread>

#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <unistd.h>

#include "engine/datagram/DatagramNetworkProvider.h"
#include "engine/object/Own.h"
#include "tools/lossyrelay/LossyRelay.h"

namespace Qel {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

constexpr auto Loopback = "127.0.0.1";
// Two minutes of patience, so that a slow machine or a lossy line doesn't end a connection in the
// middle of a test.
constexpr DatagramSettings Patient{.disconnectTimeout = 120s};

using Clock = std::chrono::steady_clock;

// While one exists, the clock of this program stands still until the test moves it on. So minutes pass in seconds, and
// a busy machine changes nothing. Afterwards the clock goes on from there.
class SteppedClock {
 public:
  // Clock::now() is read before running is set, so the stopped clock starts at the current time.
  SteppedClock() : time(Clock::now()) { running = this; }
  // running has to be cleared first, so that Clock::now() gives the going clock again. ahead then
  // takes up the difference: if the test moved on 120 s while 3 s passed, it grows by 117 s, and
  // time neither jumps nor runs back.
  ~SteppedClock() {
    running = nullptr;
    ahead += time - Clock::now();
  }
  SteppedClock(const SteppedClock&) = delete;
  SteppedClock& operator=(const SteppedClock&) = delete;

  // Stands behind steady_clock::now() in this program. The real time is asked from the system
  // directly, as steady_clock would lead back here.
  static Clock::time_point Now() {
    if (running) return running->time;
    timespec now{};
    clock_gettime(CLOCK_MONOTONIC, &now);
    return Clock::time_point(ahead + std::chrono::seconds(now.tv_sec) + std::chrono::nanoseconds(now.tv_nsec));
  }

  Clock::time_point time;

 private:
  static inline SteppedClock* running = nullptr;
  static inline Clock::duration ahead{};
};

// A provider, and all that it has raised.
struct End : Object {
  explicit End(bool isServer, const DatagramSettings& settings) {
    network.Initialize(isServer, 0, Loopback, settings);
    network.connected.Add(this, [this](ConnectionId id) { connected.push_back(id); });
    network.disconnected.Add(this, [this](ConnectionId id) { disconnected.push_back(id); });
    network.dataReceived.Add(this, [this](ConnectionId, ByteView bytes) { received.emplace_back(AsText(bytes)); });
    network.failed.Add(this, [this](ConnectionId, DatagramError error) { errors.push_back(error); });
  }

  DatagramNetworkProvider network;
  std::vector<ConnectionId> connected, disconnected;
  std::vector<std::string> received;
  std::vector<DatagramError> errors;
};

class Datagram : public testing::Test {
 protected:
  // The reference stays valid as more are opened, because the vector moves the owning pointers and
  // not the Ends.
  End& Open(bool isServer, const DatagramSettings& settings = Patient) {
    return *ends.emplace_back(MakeOwn<End>(isServer, settings));
  }

  // Throws after 60 s by steady_clock, which ends the test. Under a SteppedClock that time doesn't
  // pass by itself, so the loop would have no deadline there.
  template <class Condition>
  void RunUntil(Condition condition) {
    const auto deadline = std::chrono::steady_clock::now() + 60s;
    while (!condition()) {
      if (std::chrono::steady_clock::now() > deadline) throw std::runtime_error("Waited in vain");
      relay.Update();
      for (const Own<End>& end : ends) end->network.Update();
      std::this_thread::sleep_for(100us);
    }
  }

  // Through the relay.
  ConnectionId Connect() {
    // For the first connection of a test: the lists aren't emptied, so a second call would not
    // wait and would fail the check.
    const ConnectionId id = client.network.Connect(Loopback, relay.Port());
    RunUntil([&] { return !client.connected.empty() && !server.connected.empty(); });
    EXPECT_THAT(client.connected, ElementsAre(id));
    return id;
  }

  // The order matters: Open needs ends, and relay needs the port of server.
  std::vector<Own<End>> ends;
  End& server = Open(true);
  End& client = Open(false);
  LossyRelay relay{server.network.Port(), {}};
};

TEST_F(Datagram, ReliableMessagesArriveOnceAndInOrderOnABadNetwork) {
  relay.faults = {.lost = 1.0f / 3, .late = 0.1f, .twice = 0.1f, .damaged = 0.1f};
  const ConnectionId id = Connect();
  std::vector<std::string> sent;
  for (int count = 0; count < 50; ++count) {
    // Lengths of 1 to 50, but for one of 70,000 bytes, more than a single UDP datagram can carry.
    // Each is filled with its own byte, so a mix-up shows.
    sent.emplace_back(count == 20 ? 70'000 : count + 1, static_cast<char>(count));
    ASSERT_TRUE(client.network.Send(id, AsBytes(sent.back()), true));
  }
  // Right behind the last message: what is queued must still arrive before the disconnect does.
  client.network.Disconnect(id);
  RunUntil([&] { return !server.disconnected.empty(); });
  EXPECT_EQ(server.received, sent);
}

TEST_F(Datagram, ALargeUnreliableMessageArrivesWholeOrNotAtAll) {
  const ConnectionId id = Connect();
  const std::string large(5000, 'x');
  relay.faults.lost = 0.25f;
  size_t sent = 0;
  RunUntil([&] {
    sent += client.network.Send(id, AsBytes(large), false);
    return server.received.size() >= 30;
  });
  relay.faults.lost = 0;
  client.network.Send(id, AsBytes("end"), true);
  RunUntil([&] { return server.received.back() == "end"; });
  server.received.pop_back();
  EXPECT_THAT(server.received, testing::Each(large));
  // One lost piece costs the whole message. If 5000 bytes take four datagrams, about 0.75^4 = 32%
  // of the messages arrive, whereas in single datagrams it would be about 75%.
  EXPECT_LT(server.received.size(), sent * 3 / 4);
}

TEST_F(Datagram, LargeMessagesPassALineWithPacketsOf1400Bytes) {
  // 28 bytes are the IPv4 header of 20 and the UDP header of 8.
  relay.faults.largestBytes = 1400 - 28;
  client.network.Send(Connect(), AsBytes(std::string(5000, 'x')), true);
  server.network.Send(server.connected.front(), AsBytes(std::string(5000, 'x')), true);
  RunUntil([&] { return !server.received.empty() && !client.received.empty(); });
}

TEST_F(Datagram, AFlippedBitIsCountedAndNeverDelivered) {
  const ConnectionId id = Connect();
  relay.faults.damaged = 1;
  RunUntil([&] {
    client.network.Send(id, AsBytes("short, so that the headers are hit too"), false);
    return server.network.Dropped().damaged >= 2000;
  });
  EXPECT_THAT(server.received, testing::IsEmpty());
}

// Sends from a plain socket that no provider knows. A size of 0 is a valid UDP datagram too, and
// has to be taken off the queue like any other.
void SendJunk(uint16_t port, size_t size) {
  const sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}};
  const std::string junk(size, 'x');
  const int stranger = socket(AF_INET, SOCK_DGRAM, 0);
  EXPECT_EQ(sendto(stranger, junk.data(), size, 0, reinterpret_cast<const sockaddr*>(&address), sizeof address), size);
  close(stranger);
}

TEST_F(Datagram, AStrangersJunkHoldsUpNobody) {
  constexpr int JunkCount = 20;
  const ConnectionId id = client.network.Connect(Loopback, server.network.Port());
  RunUntil([&] { return !client.connected.empty() && !server.connected.empty(); });
  for (const size_t size : {0, 5000}) {
    for (int count = 0; count < JunkCount; ++count) SendJunk(server.network.Port(), size);
    client.network.Send(id, AsBytes("behind the junk"), true);
    int updates = 0;
    // If an update took one datagram at a time, 20 pieces of junk would delay the message by 20
    // updates.
    RunUntil([&] {
      ++updates;
      return !std::exchange(server.received, {}).empty();
    });
    EXPECT_LT(updates, JunkCount) << "each datagram of " << size << " bytes has cost a frame";
  }
  EXPECT_EQ(server.network.Dropped().damaged, JunkCount);
}

TEST_F(Datagram, AClientHearsNobodyButItsServer) {
  client.network.Connect(Loopback, server.network.Port());
  RunUntil([&] { return !client.connected.empty() && !server.connected.empty(); });
  // From then on a server would give this place to a newcomer.
  const auto end = std::chrono::steady_clock::now() + 5s;
  RunUntil([&] { return std::chrono::steady_clock::now() > end; });
  Open(false).network.Connect(Loopback, client.network.Port());
  SendJunk(client.network.Port(), 1);
  server.network.Send(server.connected.front(), AsBytes("from the server"), true);
  RunUntil([&] { return !client.received.empty() || !client.disconnected.empty(); });
  EXPECT_THAT(client.disconnected, testing::IsEmpty());
  EXPECT_EQ(client.network.Dropped().damaged, 0u);
}

TEST_F(Datagram, AClientMayAskBeforeItsServerListens) {
  const uint16_t port = server.network.Port();
  server.network.Shutdown();
  // For 300 ms nobody listens on the port, and the client must go on asking instead of giving up.
  client.network.Connect(Loopback, port);
  const auto start = std::chrono::steady_clock::now() + 300ms;
  RunUntil([&] { return std::chrono::steady_clock::now() > start; });
  server.network.Initialize(true, port, Loopback, Patient);
  RunUntil([&] { return !client.connected.empty() || !client.disconnected.empty(); });
  EXPECT_THAT(client.disconnected, testing::IsEmpty());
}

TEST_F(Datagram, AThousandConnectsFromOneAddressTakeItsShareAndNoMore) {
  End& guarded = Open(true, {.disconnectTimeout = 120s, .maxConnectionsPerAddress = 2});
  const ConnectionId id = client.network.Connect(Loopback, guarded.network.Port());
  RunUntil([&] { return !guarded.connected.empty() && !client.connected.empty(); });
  std::list<DatagramNetworkProvider> intruders;
  for (int count = 0; count < 1000; ++count) {
    DatagramNetworkProvider& intruder = intruders.emplace_back();
    intruder.Initialize(false);
    intruder.Connect(Loopback, guarded.network.Port());
    guarded.network.Update();
    // The first intruder stays and holds the second of the two places, so 1000 - 1 = 999 are
    // refused. The client keeps its own place, though it shares the address with them.
    if (count > 0) intruders.pop_back();
  }
  client.network.Send(id, AsBytes("still here"), true);
  RunUntil([&] { return !guarded.received.empty(); });
  EXPECT_EQ(guarded.network.Dropped().refusedConnects, 999u);
  EXPECT_EQ(guarded.connected.size(), 1u);
}

TEST_F(Datagram, AnIdIsNeverUsedTwice) {
  client.network.Disconnect(Connect());
  RunUntil([&] { return !client.disconnected.empty() && !server.disconnected.empty(); });
  client.network.Connect(Loopback, relay.Port());
  RunUntil([&] { return server.connected.size() == 2; });
  // The newcomer gets 2 though the first connection is gone, so a late Send to 1 can't reach the
  // wrong peer.
  EXPECT_THAT(server.connected, ElementsAre(1, 2));
  EXPECT_FALSE(server.network.Send(1, AsBytes("for the one who left"), true));
}

TEST_F(Datagram, SilenceEndsInADisconnect) {
  relay.faults.lost = 1;
  End& impatient = Open(false, {.disconnectTimeout = 200ms});
  const ConnectionId id = impatient.network.Connect(Loopback, relay.Port());
  RunUntil([&] { return !impatient.disconnected.empty(); });
  EXPECT_THAT(impatient.disconnected, ElementsAre(id));
}

TEST_F(Datagram, WhatFailsIsReported) {
  EXPECT_THROW(DatagramNetworkProvider().Initialize(true, server.network.Port(), Loopback), std::runtime_error);
  const ConnectionId id = Connect();
  EXPECT_EQ(client.network.Connect(Loopback, relay.Port()), NoConnection);
  EXPECT_FALSE(client.network.Disconnect(id + 1));
  EXPECT_FALSE(client.network.Send(id, Bytes(DatagramNetworkProvider::MaxMessageBytes + 1), true));
  // No update runs in the loop below, so no acknowledgement can free a place in the queue.
  size_t queued = 0;
  while (client.network.Send(id, AsBytes("x"), true)) ++queued;
  EXPECT_EQ(queued, 128u);
  using enum DatagramError;
  EXPECT_THAT(client.errors, ElementsAre(NoFreeConnection, NotConnected, TooLarge, QueueFull));
  RunUntil([&] { return client.network.Send(id, AsBytes("room again"), true); });
}

TEST_F(Datagram, HeldMessagesShareADatagram) {
  constexpr int Count = 20, HeaderBytes = 6;
  const ConnectionId id = Connect();
  const auto bytesToSend = [&] {
    const int64_t before = relay.traffic.bytesUp;
    const size_t due = server.received.size() + Count;
    for (int i = 0; i < Count; ++i) client.network.Send(id, AsBytes("x"), false);
    client.network.Flush();
    RunUntil([&] { return server.received.size() == due; });
    return relay.traffic.bytesUp - before;
  };
  const int64_t apart = bytesToSend();
  client.network.Hold();
  // One datagram instead of twenty saves up to 19 headers, 114 bytes; the check asks for more than
  // 18 * 6 = 108.
  EXPECT_LT(bytesToSend(), apart - (Count - 2) * HeaderBytes);
}

TEST_F(Datagram, AServerTakesWhatAStalledLineHasHeldBack) {
  constexpr size_t Held = 150;
  const ConnectionId id = Connect();
  for (int round = 0; round < 4; ++round) server.network.Update();
  for (size_t i = 0; i < Held; ++i) client.network.Send(id, AsBytes("late"), false);
  RunUntil([&] { return server.received.size() == Held; });
}

TEST_F(Datagram, ABadLineThrowsNobodyOutWhileEverythingArrives) {
  constexpr size_t Connections = 60;
  constexpr std::chrono::milliseconds Frame = 50ms, Delay = 150ms, Hold = 2s, HoldInterval = 20s;
  SteppedClock clock;
  End& host = Open(true, {});
  LossyRelay line(host.network.Port(), {.lost = 0.05f});
  for (size_t i = 0; i < Connections; ++i) Open(false, {}).network.Connect(Loopback, line.Port());
  const auto runFor = [&](std::chrono::milliseconds time) {
    for (; time > 0ms; time -= Frame) {
      // time counts down, so in the last 2 s of each 20 the delay shrinks as fast as time passes:
      // what is sent 1.5 s before the end waits 1.65 s, what is sent 0.5 s before it waits 0.65 s.
      // Both arrive together, as after a stalled line.
      const auto held = time % HoldInterval;
      line.faults.delay = Delay + (held < Hold ? held : 0ms);
      line.Update();
      for (const Own<End>& end : ends) end->network.Update();
      clock.time += Frame;
    }
  };
  runFor(2min);
  EXPECT_EQ(host.connected.size(), Connections);
  EXPECT_THAT(host.disconnected, testing::IsEmpty());
  for (const Own<End>& end : ends) EXPECT_THAT(end->disconnected, testing::IsEmpty());

  line.faults.lost = 1;
  runFor(8s);
  EXPECT_EQ(host.disconnected.size(), Connections) << "who is gone is still noticed";
}

TEST_F(Datagram, AListenerMayShutItDown) {
  const ConnectionId id = Connect();
  // Shuts the provider down from inside its own event. The End's listener still notes "first", and
  // "second" must not follow.
  server.network.dataReceived.Add(&server, [&] { server.network.Shutdown(); });
  client.network.Send(id, AsBytes("first"), true);
  client.network.Send(id, AsBytes("second"), true);
  RunUntil([&] { return !client.disconnected.empty(); });
  EXPECT_THAT(server.received, ElementsAre("first"));
}

TEST_F(Datagram, AHeldUpProgramDoesNotTakeItsPeersForSilent) {
  constexpr DatagramSettings Impatient{.disconnectTimeout = 600ms};
  // From here on server and client refer to destroyed Ends and must not be used.
  ends.clear();
  End &host = Open(true, Impatient), &guest = Open(false, Impatient);
  const ConnectionId id = guest.network.Connect(Loopback, host.network.Port());
  RunUntil([&] { return !guest.connected.empty() && !host.connected.empty(); });
  guest.network.Send(id, AsBytes("before"), true);
  // Longer than the timeout of 600 ms, and neither side is updated meanwhile. Each must see that
  // it was itself held up before it calls the other silent.
  std::this_thread::sleep_for(900ms);
  guest.network.Send(id, AsBytes("after"), true);
  RunUntil([&] { return host.received.size() == 2 || !guest.disconnected.empty(); });
  EXPECT_THAT(host.received, ElementsAre("before", "after"));
  EXPECT_THAT(guest.disconnected, testing::IsEmpty());
}

}  // namespace
}  // namespace Qel

// Takes the place of the standard library's clock in this program.
std::chrono::steady_clock::time_point std::chrono::steady_clock::now() noexcept { return Qel::SteppedClock::Now(); }
