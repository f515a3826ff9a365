#include <charconv>
#include <csignal>
#include <span>

#include <sys/prctl.h>
#include <unistd.h>

#include "engine/base/Log.h"
#include "tools/homeserver/Commands.h"
#include "tools/homeserver/Control.h"
#include "tools/homeserver/HomeServer.h"

namespace Qel::Serving {
namespace {

constexpr std::string_view Usage = R"(The local home server of J.Y.R.N.
  homeserver [OPTION]...                                serves until it is interrupted
  homeserver --port PORT --secret FILE --tell COMMAND   commands a server that is running

Options:
  --port PORT           on 127.0.0.1; else the system chooses, and the log tells
  --database FILE       keeps the accounts; else they end with the server
  --secret FILE         where the server leaves the secret that commands need; else it takes none
  --content FOLDER      the packed content tree
  --content-key KEY     what its catalogues are encrypted with
  --master-data FOLDER  the catalogues; else those of the project
  --language jp|us      of its texts, and of the names of the bots
  --do COMMAND          runs a command at the start; may be repeated
  --beside PID          ends with its parent, that process, and waits while another server has the port
  --verbose             logs the name of every request
)";

constexpr timespec StandbyInterval = {.tv_sec = 0, .tv_nsec = 200'000'000};

struct Arguments {
  Options options{.battleServer = Folders::Program() / "jyrn"};
  std::vector<std::string> commands;
  std::optional<std::string> tell;
  std::optional<pid_t> parent;
  bool help = false;
};

template <class Integer>
Integer ReadNumber(std::string_view text) {
  Integer number = 0;
  const auto [end, error] = std::from_chars(text.begin(), text.end(), number);
  if (error != std::errc() || end != text.end()) throw std::invalid_argument(fmt::format("bad number \"{}\"", text));
  return number;
}

Arguments ReadArguments(std::span<char*> words) {
  Arguments arguments;
  for (size_t index = 0; index < words.size(); ++index) {
    const std::string_view option = words[index];
    const auto value = [&] {
      if (++index == words.size()) throw std::invalid_argument(fmt::format("{} needs a value", option));
      return words[index];
    };
    if (option == "--port") {
      arguments.options.port = ReadNumber<uint16_t>(value());
    } else if (option == "--database") {
      arguments.options.database = value();
    } else if (option == "--secret") {
      arguments.options.secretFile = value();
    } else if (option == "--content") {
      arguments.options.content = value();
    } else if (option == "--content-key") {
      arguments.options.contentKey = value();
    } else if (option == "--master-data") {
      arguments.options.masterData = value();
    } else if (option == "--language") {
      arguments.options.language = value();
    } else if (option == "--do") {
      arguments.commands.emplace_back(value());
    } else if (option == "--tell") {
      arguments.tell = value();
    } else if (option == "--beside") {
      arguments.parent = ReadNumber<pid_t>(value());
    } else if (option == "--verbose") {
      Log::SetThreshold(Log::Level::Debug);
    } else if (option == "--help") {
      arguments.help = true;
    } else {
      throw std::invalid_argument(fmt::format("unknown option {}; --help lists them", option));
    }
  }
  return arguments;
}

int Tell(const Options& options, const std::string& command) {
  const Answer answer = SendCommand(options.port, options.secretFile, command);
  const bool obeyed = answer.status == Answer::Ok;
  fmt::print(obeyed ? stdout : stderr, "{}\n", answer.body);
  return obeyed ? EXIT_SUCCESS : EXIT_FAILURE;
}

// Blocks the signals for this thread and those that it starts, so that they can be waited for.
sigset_t BlockEndingSignals() {
  sigset_t signals;
  sigemptyset(&signals);
  for (const int signal : {SIGINT, SIGTERM, SIGHUP}) sigaddset(&signals, signal);
  pthread_sigmask(SIG_BLOCK, &signals, nullptr);
  return signals;
}

// Two clients of one user share one server. The second client's server waits here, and takes over when the first client
// ends.
void Serve(const Arguments& arguments) {
  const sigset_t ending = BlockEndingSignals();
  if (arguments.parent) {
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    if (getppid() != arguments.parent) return;
  }
  std::optional<HomeServer> server;
  while (!server) {
    try {
      server.emplace(arguments.options);
    } catch (const HomeServer::PortTaken&) {
      if (!arguments.parent) throw;
      if (sigtimedwait(&ending, nullptr, &StandbyInterval) > 0) return;
    }
  }
  for (const std::string& command : arguments.commands) RunCommand(*server, command);
  Log::Info("home server: serving on {}", server->Address());
  int signal = 0;
  sigwait(&ending, &signal);
}

int Main(std::span<char*> words) {
  const Arguments arguments = ReadArguments(words);
  if (arguments.tell) return Tell(arguments.options, *arguments.tell);
  if (arguments.help) {
    fmt::print("{}\n{}\n", Usage, CommandHelp);
  } else {
    Serve(arguments);
  }
  return EXIT_SUCCESS;
}

}  // namespace
}  // namespace Qel::Serving

int main(int count, char** words) {
  try {
    return Qel::Serving::Main(std::span(words, count).subspan(1));
  } catch (const std::exception&) {
    Qel::Log::Failure("homeserver");
    return EXIT_FAILURE;
  }
}
