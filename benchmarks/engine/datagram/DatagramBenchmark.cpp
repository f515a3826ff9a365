/*
 * Measures one exchange between two network providers in a single process, both driven by hand
 * through the update lambda. The server sends a 430-byte delta, the client's handler answers with
 * 8 bytes from inside its own update, and the server counts what arrives. The connection is made
 * and warmed up before allocations and time are taken.
 */
#include "benchmarks/support/Allocations.h"
#include "engine/datagram/DatagramNetworkProvider.h"
#include "engine/object/Own.h"

namespace Qel {
namespace {

// What a battle's frame sends over the loopback network: a delta one way, a reliable answer the other.
void DeltaAndAnswer(benchmark::State& state) {
  constexpr auto Loopback = "127.0.0.1";
  const Bytes delta(430);
  const Bytes answer(8);
  const Own<Object> listener = MakeOwn<Object>();
  DatagramNetworkProvider server;
  DatagramNetworkProvider client;
  ConnectionId toClient = NoConnection;
  int64_t answers = 0;
  server.connected.Add(listener.Get(), [&](ConnectionId connection) { toClient = connection; });
  server.dataReceived.Add(listener.Get(), [&] { ++answers; });
  client.dataReceived.Add(listener.Get(), [&](ConnectionId from, ByteView) { client.Send(from, answer, true); });
  const auto update = [&] {
    client.Update();
    server.Update();
  };
  const auto frame = [&] {
    server.Send(toClient, delta, false);
    update();
  };

  server.Initialize(true, 0, Loopback);
  client.Initialize(false);
  // The server has to be initialised first, for the client connects to the port that it reports.
  client.Connect(Loopback, server.Port());
  constexpr int WarmUpFrames = 1000;
  // Passes before the connected handler has set toClient only pump the connection; the later ones
  // are whole frames.
  for (int i = 0; i < WarmUpFrames; ++i) toClient == NoConnection ? update() : frame();
  if (answers == 0) return state.SkipWithError("no answer has come");

  const AllocationCounter allocations(state);
  for (auto _ : state) frame();
}
BENCHMARK(DeltaAndAnswer);

}  // namespace
}  // namespace Qel
