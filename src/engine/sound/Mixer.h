#pragma once

#include <filesystem>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "engine/object/Event.h"
#include "engine/object/Service.h"

namespace Qel {

struct MixerSettings;
class WavWriter;
namespace Detail {
class MixingDesk;
class SoundDevice;
class VoiceTable;
}  // namespace Detail

// Mixes all AudioSources on its own clock. With a sound device, the device's thread mixes. Without one, each frame
// mixes the real time that it covers, so that sounds still begin and end on time.
class Mixer : public Service<Mixer> {
 public:
  Mixer();
  ~Mixer() override;

  // Seconds, counted from the frames mixed. It stands still from FrameStage::Poll to FrameStage::Sound.
  double Now() const;
  // Throws SoundError for too many buses, or a ducking that names none of them; nothing has changed then.
  void Configure(const MixerSettings& settings);

  // The start calls one of these two, or neither. A failure, now or later, is logged.
  void OpenDevice();
  void Record(const std::filesystem::path& wavFile);

  // What the frame has mixed, in pieces: left and right. Never raised while there is a device.
  Event<std::span<const Vec2>> mixed;

  // For the frame.
  void Poll();
  void Mix();
  // For AudioSource.
  Detail::VoiceTable& Voices() { return *voices; }
  size_t BusIndex(std::string_view name) const;

 private:
  void OnDestroy() override;
  int64_t TakeDueFrames();
  void MixFrames(int64_t count);
  void WriteToRecording(std::span<const Vec2> block);

  const std::unique_ptr<Detail::MixingDesk> desk;
  const std::unique_ptr<Detail::VoiceTable> voices;
  std::unique_ptr<Detail::SoundDevice> device;
  std::unique_ptr<WavWriter> recording;
  std::vector<std::string> buses;
  std::optional<double> originTime;  // the real time since which the frame has been mixing
  int64_t framesSinceOrigin = 0;
};

}  // namespace Qel
