#pragma once

#include <span>

#include "engine/sound/detail/Mailbox.h"
#include "engine/sound/detail/Playhead.h"

namespace Qel::Detail {

// Makes the samples: voices into buses, ducking, the sum, a limiter. The Mixer owns it, and reaches it through the two
// mailboxes alone while a device's thread calls Mix. It takes no lock and allocates nothing.
class MixingDesk {
 public:
  // Shorter than the 20 ms by which callers schedule ahead.
  static constexpr size_t BlockFrames = 512;

  // Fills `output`, which may have any length, and moves the clock on by it.
  void Mix(std::span<Vec2> output);

  Mailbox<Orders> orders;
  Mailbox<Report> reports;

 private:
  struct Voice {
    Playhead playing;
    Playhead fading;  // what was stopped or paused a moment ago
  };
  struct Bus {
    std::array<Vec2, BlockFrames> block;
    bool isUsed = false;  // in this block; otherwise `block` is stale
    float gain = 1;
  };
  using BusGains = std::array<float, MaxBuses>;

  void TakeOrders();
  void MixBlock(std::span<Vec2> output);
  void AddToBus(Playhead& playhead, size_t frames);
  bool Speaks(const Bus& bus, size_t frames) const;
  BusGains Duck(size_t frames);
  void Limit(std::span<Vec2> output);
  void PostReport();

  std::array<Voice, MaxVoices> voices;
  std::array<Bus, MaxBuses> buses;
  std::array<float, MaxDuckings> duckingDepths{};  // from 0 to 1
  float limiterGain = 1;
  Report report;
};

}  // namespace Qel::Detail
