#include "engine/platform/desktop/Launch.h"

#include <csignal>
#include <cstring>
#include <string_view>
#include <thread>

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/app/Application.h"
#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "engine/net/NetError.h"
#include "engine/net/Url.h"

namespace Qel {
namespace {

// The child inherits none of our sockets, files or signal settings, and outlives our terminal.
int Spawn(pid_t& child, char* const* words) {
  posix_spawn_file_actions_t files;
  posix_spawnattr_t attributes;
  posix_spawn_file_actions_init(&files);
  posix_spawnattr_init(&attributes);
  const Finally release([&] {
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
  });

  for (const int stream : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO}) {
    posix_spawn_file_actions_addopen(&files, stream, "/dev/null", O_RDWR, 0);
  }
  posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);

  sigset_t signals;
  sigfillset(&signals);
  posix_spawnattr_setsigdefault(&attributes, &signals);
  posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGDEF);

  // SoundDevice sets this variable for the game alone. A browser would play all its sound with that short latency.
  std::vector<char*> variables;
  for (char** variable = environ; *variable; ++variable) {
    if (!std::string_view(*variable).starts_with("PULSE_LATENCY_MSEC=")) variables.push_back(*variable);
  }
  variables.push_back(nullptr);
  return posix_spawnp(&child, words[0], &files, &attributes, words, variables.data());
}

}  // namespace

bool Launch(std::vector<std::string> words) {
  if (Application::I()->presentation != Presentation::Window) return false;

  std::vector<char*> pointers;
  for (std::string& word : words) pointers.push_back(word.data());
  pointers.push_back(nullptr);

  pid_t child = 0;
  if (const int error = Spawn(child, pointers.data())) {
    Log::Warning("{} can't be started: {}", words.front(), std::strerror(error));
    return false;
  }
  // A browser may run for days, so it must not occupy a pool thread.
  std::thread([child] { waitpid(child, nullptr, 0); }).detach();
  return true;
}

std::optional<std::string> AsWebAddress(std::string_view text) {
  try {
    const Url url = Url::Parse(text);
    if (url.scheme != "http" && url.scheme != "https") return std::nullopt;
    const size_t mark = text.find('#');
    if (mark == std::string_view::npos) return url.Text();
    return url.Text() + "#" + EscapeUrl(text.substr(mark + 1), "%/?=&");
  } catch (const NetError&) {
    return std::nullopt;
  }
}

}  // namespace Qel
