#include <thread>

#include "benchmarks/support/Allocations.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "online/net/HomeRequest.h"
#include "online/net/HomeWebSocket.h"
#include "online/net/NetworkConfig.h"
#include "online/net/OsNetworkChecker.h"
#include "proto/home.pb.h"
#include "tools/homeserver/HomeServer.h"

namespace Qel {
namespace {

constexpr double FrameSeconds = 1.0 / 60;

// A player who is logged in to a local server, with the push channel open.
class Session {
 public:
  Session() {
    Time::UseSteppedClock({});
    const Ref<SceneObject> managers = SceneObject::Create("Managers");
    managers->Add<NetworkConfig>()->OverrideStagingHost(server.Address(), {});
    managers->Add<OsNetworkChecker>();
    HomeRequest::I()->Init();

    Call<::Home::ServerSource>({});
    ::Home::Register::Req registration;
    registration.set_name("Bench");
    ::Home::Login::Req login;
    login.set_usercode(Call<::Home::Register>(registration).usercode());
    HomeWebSocket::I()->Init(Call<::Home::Login>(login).user().profile().userid());
    while (!HomeWebSocket::I()->IsOpen()) Frame::Run(0);
  }
  ~Session() { Frame::Shutdown(); }

  // Gives the number of frames until `task` is done. Each finds the server done with what it has been sent, so that
  // the count is the client's alone.
  int FramesUntil(const auto& task) {
    int frames = 0;
    for (; !task.IsDone(); ++frames) {
      std::this_thread::sleep_for(std::chrono::duration<double>(FrameSeconds));
      server.Listeners();
      Frame::Run(FrameSeconds);
    }
    return frames;
  }

 private:
  template <class Rpc>
  Rpc::Res Call(Rpc::Req request) {
    const auto asking = HomeRequest::I()->Send<Rpc>(std::move(request));
    FramesUntil(asking);
    return asking.Result().Body();
  }

  HomeServer server;
};

// From Send to the continuation. Read the CPU time, which is the client's thread alone, and "frames".
void Request(benchmark::State& state, bool followsAnotherAtOnce) {
  Session session;
  int frames = 0;
  for (auto _ : state) {
    if (!followsAnotherAtOnce) Frame::Run(FrameSeconds);
    frames += session.FramesUntil(HomeRequest::I()->Send<::Home::GetGang>({}));
  }
  state.counters["frames"] = benchmark::Counter(frames, benchmark::Counter::kAvgIterations);
}
BENCHMARK_CAPTURE(Request, Alone, false)->Iterations(50)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Request, RightAfterAnother, true)->Iterations(50)->Unit(benchmark::kMicrosecond);

// Under `strace -c` this shows the system calls of an idle frame. No time passes, so no heartbeat is due.
void IdleFrameWithAnOpenPushChannel(benchmark::State& state) {
  const Session session;
  const AllocationCounter allocations(state);
  for (auto _ : state) Frame::Run(0);
}
BENCHMARK(IdleFrameWithAnOpenPushChannel)->Iterations(100'000);

}  // namespace
}  // namespace Qel
