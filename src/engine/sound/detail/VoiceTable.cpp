/*
 * Hands voices to sources, and exchanges orders and reports with the desk. Claim, Restart and
 * Release change only the table's own copy of the orders; Send posts that copy as a whole under a
 * new serial, and Receive fetches a report and drops the retired waveforms that it has settled.
 */
#include "engine/sound/detail/VoiceTable.h"

#include "engine/base/Log.h"
#include "engine/sound/AudioListener.h"
#include "engine/sound/AudioSource.h"

namespace Qel::Detail {

std::optional<size_t> VoiceTable::Claim(Ref<AudioSource> source, std::shared_ptr<const Waveform> waveform) {
  for (size_t voice = 0; voice < MaxVoices; ++voice) {
    if (holders[voice].waveform) continue;
    orders.voices[voice] = {.waveform = waveform.get()};
    holders[voice] = {source, std::move(waveform)};
    Restart(voice);
    return voice;
  }
  if (!std::exchange(hasRunOut, true)) Log::Warning("more than {} sounds at once: the others stay silent", MaxVoices);
  return std::nullopt;
}

void VoiceTable::Release(size_t voice) {
  // Send raises the serial before it posts: after orders 7, the first without this waveform are 8,
  // so it is kept until a report has settled 8.
  retired.push_back({std::exchange(holders[voice], {}).waveform, orders.serial + 1});
  orders.voices[voice] = {};
}

Progress VoiceTable::ProgressOf(size_t voice) const {
  const Progress& reported = desk.reports.Received().voices[voice];
  const VoiceOrder& order = orders.voices[voice];
  // The desk hasn't reported on this sound yet.
  return reported.sound == order.sound ? reported : order.Beginning(Clock());
}

void VoiceTable::Send() {
  const ListenerPose listener = AudioListener::Pose();
  for (const Holder& holder : holders) {
    if (holder.source) holder.source->UpdateOrder(listener);
  }
  ++orders.serial;
  desk.orders.Post(orders);
}

void VoiceTable::Receive() {
  if (!desk.reports.Fetch()) return;
  for (size_t voice = 0; voice < MaxVoices; ++voice) {
    if (holders[voice].source && ProgressOf(voice).hasEnded) holders[voice].source->Stop();
  }
  const uint64_t settled = desk.reports.Received().settledSerial;
  std::erase_if(retired, [settled](const Retired& entry) { return entry.serial <= settled; });
}

}  // namespace Qel::Detail
