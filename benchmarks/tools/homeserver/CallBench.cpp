/*
 * Measures how long the home server takes to answer single calls when its database already holds a
 * thousand accounts. Requests are written as text, turned into protobuf messages and handed
 * straight to the service instead of being sent over HTTP. The benchmarks share one Town, so its
 * session, its request id and whatever earlier calls stored carry over from one to the next.
 */
#include <filesystem>

#include <benchmark/benchmark.h>
#include <unistd.h>

#include "proto/home.pb.h"
#include "tests/proto/ReadRecord.h"
#include "tools/homeserver/Service.h"

namespace Qel::Serving {
namespace {

constexpr int Accounts = 1000;

// A server with a file, a thousand accounts, and a post by each.
class Town {
 public:
  Town() {
    for (int i = 0; i < Accounts; ++i) {
      // Each account starts a session of its own, without the old cookies and counting requests
      // from 1 again.
      cookies.clear();
      requestId = 1;
      Ask("serverSource {}");
      const std::string userCode =
          Ask(fmt::format("register {{ name: 'Mika{}' iconId: 3 }}", i)).register_().usercode();
      Ask(fmt::format("login {{ userCode: '{}' }}", userCode));
      Ask("postTweet { message: 'Hello' }");
    }
  }

  // As the account that came last.
  ::Home::Response Ask(const std::string& text) {
    auto request = ReadRecord<::Home::Request>(text);
    request.mutable_header()->set_requestid(requestId);
    Question question{.method = "POST", .path = "/public/protocol/", .body = request.SerializeAsString()};
    for (const std::string& cookie : cookies) question.headers.emplace("cookie", cookie);
    const Answer answer = service.Respond(question);
    if (!answer.cookies.empty()) cookies = answer.cookies;
    if (answer.afterwards) answer.afterwards();
    ::Home::Response response;
    response.ParseFromString(answer.body);
    // The id moves on only after a success, so the call after a refused one repeats the same id.
    if (response.header().result() == ::enm::SUCCESS) ++requestId;
    return response;
  }

 private:
  struct Folder {
    Folder() { std::filesystem::create_directories(path); }
    ~Folder() { std::filesystem::remove_all(path); }
    const std::filesystem::path path = std::filesystem::temp_directory_path() / fmt::format("calls-{}", getpid());
  };

  // Declared before the service and so destroyed after it: the folder of the database exists for
  // as long as the service does.
  const Folder folder;
  Service service{Options{.database = folder.path / "accounts.sqlite"}, "http://here", nullptr};
  std::vector<std::string> cookies;
  int64_t requestId = 1;
};

void ACallAmongAThousandAccounts(benchmark::State& state, const std::string& request) {
  // Built once, before the first timed loop, although the library may call this function several
  // times.
  static Town town;
  for (auto _ : state) {
    if (town.Ask(request).header().result() != ::enm::SUCCESS) return state.SkipWithError("refused");
  }
}

const auto calls = [] {
  for (const char* request : {"getGang {}", "getPresent {}", "getMission {}", "getTimeline { limit: 30 }",
                              "searchPlayer { text: 'Mika' limit: 30 }", "getFollower { limit: 30 }",
                              "postTweet { message: 'Hello' }", "setMainGang { gangId: 1 }"}) {
    benchmark::RegisterBenchmark(request, ACallAmongAThousandAccounts, request)->Unit(benchmark::kMicrosecond);
  }
  return 0;
}();

}  // namespace
}  // namespace Qel::Serving
