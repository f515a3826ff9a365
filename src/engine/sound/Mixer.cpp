/*
 * Ties the mixing to the frame. ChooseOutput picks a recording, a device or neither at startup.
 * After that, Poll takes in what the desk reports, and Mix sends it the new voice orders. While a
 * device plays, its thread runs the desk; otherwise Mix runs the desk itself for the real time
 * that has passed, and hands the samples to the recording and to `mixed`.
 */
#include "engine/sound/Mixer.h"

#include <algorithm>

#include "engine/app/Application.h"
#include "engine/app/Option.h"
#include "engine/base/Log.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/sound/MixerSettings.h"
#include "engine/sound/detail/SoundDevice.h"
#include "engine/sound/detail/VoiceTable.h"
#include "engine/sound/formats/Wav.h"

namespace Qel {
namespace {

using namespace Detail;

Option soundFile("sound-file", "FILE", "write the sound to this WAV file instead of playing it");

constexpr size_t NoBus = 0;
constexpr int64_t LongestCatchUp = MixRate;  // don't mix hours of sound after the machine was suspended

// With stepped time or without a window there is neither, and the frame mixes, so the clock still
// moves.
void ChooseOutput() {
  if (soundFile) {
    Mixer::I()->Record(soundFile.Text());
  } else if (Application::I()->presentation == Presentation::Window && !Time::IsStepped()) {
    Mixer::I()->OpenDevice();
  }
}

const FramePass starting(FrameStage::Startup, "Mixer", &ChooseOutput);
// Before any incoming message can start a sound.
const FramePass polling(FrameStage::Poll, "Mixer", PassOf(&Mixer::Poll), -1);
const FramePass mixing(FrameStage::Sound, "Mixer", PassOf(&Mixer::Mix));

// Names are shifted by one to leave 0 for NoBus: the second name gives 2, an unknown one 0.
size_t IndexAmong(const std::vector<std::string>& buses, std::string_view name) {
  const auto found = std::ranges::find(buses, name);
  return found == buses.end() ? NoBus : found - buses.begin() + 1;
}

DuckingOrder OrderFor(const MixerSettings::Ducking& ducking, const std::vector<std::string>& buses) {
  // At least one frame, because the desk divides by these. 0.05 seconds make 2400 frames.
  const auto framesOf = [](float seconds) { return std::max(1.0f, seconds * MixRate); };
  const DuckingOrder order{IndexAmong(buses, ducking.speaker), IndexAmong(buses, ducking.yielder),
                           std::max(0.0f, ducking.decibels), framesOf(ducking.attackSeconds),
                           framesOf(ducking.releaseSeconds)};
  if (order.speaker == NoBus || order.yielder == NoBus) {
    throw SoundError(fmt::format("'{}' can't duck '{}': both must be buses", ducking.speaker, ducking.yielder));
  }
  return order;
}

}  // namespace

Mixer::Mixer() : desk(std::make_unique<MixingDesk>()), voices(std::make_unique<VoiceTable>(*desk)) {}

Mixer::~Mixer() = default;

void Mixer::OnDestroy() {
  device.reset();
  recording.reset();
}

double Mixer::Now() const { return static_cast<double>(voices->Clock()) / MixRate; }

void Mixer::Configure(const MixerSettings& settings) {
  // One of the MaxBuses is NoBus, hence `>=`: seven names fit into eight.
  if (settings.buses.size() >= MaxBuses || settings.duckings.size() > MaxDuckings) {
    throw SoundError(fmt::format("the mixer has {} buses and {} duckings at most", MaxBuses - 1, MaxDuckings));
  }
  // Filled completely before anything is stored, so that a throw from OrderFor changes nothing.
  // Entries left over have 0 decibels, which the desk skips; copying them, too, clears earlier
  // duckings.
  std::array<DuckingOrder, MaxDuckings> duckings;
  for (size_t i = 0; i < settings.duckings.size(); ++i) duckings[i] = OrderFor(settings.duckings[i], settings.buses);
  std::ranges::copy(duckings, voices->Duckings().begin());
  buses = settings.buses;
}

size_t Mixer::BusIndex(std::string_view name) const { return IndexAmong(buses, name); }

void Mixer::OpenDevice() {
  // The old device goes first, or two of them could call the same desk for a while.
  device.reset();
  device = std::make_unique<SoundDevice>(*desk);
}

void Mixer::Record(const std::filesystem::path& wavFile) {
  try {
    recording = std::make_unique<WavWriter>(wavFile);
  } catch (const SoundError&) {
    Log::Failure("the sound is not recorded");
  }
}

void Mixer::Poll() {
  if (device) device->Update();
  voices->Receive();
}

void Mixer::Mix() {
  voices->Send();
  // Without the reset, a device that vanishes later would leave the frame to mix again the time
  // that the device has covered.
  if (device && device->IsPlaying()) return originTime.reset();
  MixFrames(TakeDueFrames());
  voices->Receive();
}

// Counted from one origin, so that rounding errors of single frames don't add up.
int64_t Mixer::TakeDueFrames() {
  if (!originTime) {
    // One frame back, so that the first call already mixes the time of this frame.
    originTime = Time::Real() - Time::UnscaledDelta();
    framesSinceOrigin = 0;
  }
  // At 144 frames a second, each is worth 333.33: the rounded totals 333, 667 and 1000 give 333,
  // 334 and 333.
  const int64_t due = std::llround((Time::Real() - *originTime) * MixRate) - framesSinceOrigin;
  // Counts all that is due, also what the limit below cuts off. That time is dropped, not made up
  // for in later frames.
  framesSinceOrigin += due;
  return Time::IsStepped() ? due : std::min(due, LongestCatchUp);
}

void Mixer::MixFrames(int64_t count) {
  std::array<Vec2, MixingDesk::BlockFrames> buffer;
  while (count > 0) {
    // 800 frames become blocks of 512 and 288.
    const std::span block(buffer.data(), std::min<size_t>(count, buffer.size()));
    desk->Mix(block);
    count -= std::ssize(block);
    if (recording) WriteToRecording(block);
    mixed(block);
  }
}

void Mixer::WriteToRecording(std::span<const Vec2> block) {
  try {
    recording->Append({reinterpret_cast<const float*>(block.data()), block.size() * MixChannels});
  } catch (const SoundError&) {
    Log::Failure("the sound is recorded no further");
    recording.reset();
  }
}

}  // namespace Qel
