/*
 * Steps through a sequence of frames over time and puts each frame's pictures on their images.
 * PlaySprites keeps a pointer to the sequence and shows frame 0; FrameStep then adds up the time
 * and redraws only when the frame has changed. IsSpriteAnimEnd reads the same frame and timer, so
 * a subclass that overrides FrameStep must still call this one.
 */
#include "minigame/MinigameGCChara.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/ui/layout/RectTransform.h"
#include "minigame/MinigameGC.h"

namespace Qel {
namespace {

const Registered<MinigameGCDead> registered;

}  // namespace

void MinigameGCChara::SpriteTarget::Fields(FieldVisitor& f) {
  f("target", target);
  f("spr", spr);
  f("offset", offset);
}

void MinigameGCChara::SpriteAnim::Fields(FieldVisitor& f) {
  f("time", time);
  f("sprs", sprs);
}

void MinigameGCChara::OnCreate() { game = object->GetInParents<MinigameGC>(); }

void MinigameGCChara::PlaySprites(const State& newAnims, Repeat newRepeat) {
  anims = &newAnims;
  repeat = newRepeat;
  frame = 0;
  timer = 0;
  ShowFrame();
}

bool MinigameGCChara::IsSpriteAnimEnd() const {
  return !anims || anims->empty() || (frame + 1 == anims->size() && timer >= (*anims)[frame].time);
}

void MinigameGCChara::FrameStep() {
  if (!anims || anims->empty()) return;
  timer += Time::Delta();
  const size_t before = frame;
  // A long step can pass several frames: at 0.1 s each, a timer of 0.25 moves on two and keeps
  // 0.05.
  while ((*anims)[frame].time > 0 && timer >= (*anims)[frame].time) {
    // The timer runs on past the last frame's time, which is how IsSpriteAnimEnd sees the end.
    if (repeat == Repeat::Once && frame + 1 == anims->size()) break;
    timer -= (*anims)[frame].time;
    frame = (frame + 1) % anims->size();
  }
  if (frame != before) ShowFrame();
}

void MinigameGCChara::ShowFrame() const {
  if (anims->empty()) return;
  for (const SpriteTarget& part : (*anims)[frame].sprs) {
    part.target->SetSprite(part.spr);
    part.target->SetEnabled(bool(part.spr));
    if (!part.spr) continue;
    part.target->SetNativeSize();
    RectTransform::Of(*part.target->object).SetAnchoredPosition(part.offset);
  }
}

}  // namespace Qel
