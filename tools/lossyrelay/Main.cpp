/*
 * Runs a relay with a fixed delay and a share of loss from the command line, calling Update about
 * once a millisecond.
 */
#include <cstdlib>
#include <thread>

#include <fmt/format.h>

#include "tools/lossyrelay/LossyRelay.h"

// Runs until it is stopped, and prints the traffic every ten seconds.
int main(int argc, char** argv) try {
  using namespace std::chrono_literals;
  if (argc != 5) throw std::invalid_argument("usage: lossyrelay PORT SERVER_PORT DELAY_MILLISECONDS LOST_PERCENT");
  // The server's port comes first here but second on the command line. A loss of 2.5 percent
  // becomes 0.025.
  Qel::LossyRelay relay(uint16_t(std::stoi(argv[2])),
                        {.lost = std::stof(argv[4]) / 100, .delay = std::chrono::milliseconds(std::stoi(argv[3]))},
                        uint16_t(std::stoi(argv[1])));
  for (constexpr auto Interval = 10s;; relay.traffic = {}) {
    for (const auto end = std::chrono::steady_clock::now() + Interval; std::chrono::steady_clock::now() < end;) {
      relay.Update();
      std::this_thread::sleep_for(1ms);
    }
    // Whole-number division: 25 bytes in ten seconds print as 2. The counts then start again from
    // zero.
    fmt::print(stderr, "bytes a second: {} down, {} up\n", relay.traffic.bytesDown / Interval.count(),
               relay.traffic.bytesUp / Interval.count());
  }
} catch (const std::exception& error) {
  fmt::print(stderr, "{}\n", error.what());
  return EXIT_FAILURE;
}
