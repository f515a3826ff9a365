/*
 * Plays music and an effect that changes sides, and in each frame copies the sliders into the
 * music and its position into the texts.
 */
#include "examples/controls/Jukebox.h"

#include "engine/sound/Mixer.h"

namespace Qel {
namespace {

const Registered<Jukebox> registered;

}  // namespace

void Jukebox::Fields(FieldVisitor& f) {
  f("buses", buses);
  f("music", music);
  f("effect", effect);
  f("playButton", playButton);
  f("effectButton", effectButton);
  f("volume", volume);
  f("pitch", pitch);
  f("part", part);
  f("playhead", playhead);
}

void Jukebox::OnStart() {
  Mixer::I()->Configure(*buses);
  playButton->onClick.Add(this, &Jukebox::PlayOrPause);
  effectButton->onClick.Add(this, &Jukebox::PlayEffect);
  music->Play();
}

void Jukebox::FrameStep() {
  music->volume = volume->Value();
  music->pitch = pitch->Value();
  const double seconds = music->PositionSeconds();
  // Whatever lies before the start of the loop is the intro, so the music must have a loop region.
  const char* const playing = seconds < music->loopRegion->start ? "イントロ" : "ループ";
  part->SetText(music->IsPaused() ? "一時停止" : playing);
  playhead->SetText(fmt::format("{:.1f}秒", seconds));
}

void Jukebox::PlayOrPause() { music->SetPaused(!music->IsPaused()); }

// There is no listener, so it is heard from the world's origin.
void Jukebox::PlayEffect() {
  // Changes sides on each press: from the right to the left, and from the left or the centre to
  // the right.
  effect->object->SetPosition(effect->object->Position().x > 0 ? -Axis::Right : Axis::Right);
  effect->Play();
}

}  // namespace Qel
