/*
 * Each frame the finger's and the keys' sticks are added, and the sum is turned into the wanted
 * velocity and aim of the Walker on the same object. The Walker does the moving.
 */
#include "examples/walk/Pilot.h"

#include "engine/app/Screen.h"
#include "engine/fields/Fields.h"
#include "engine/input/Input.h"

namespace Qel {
namespace {

constexpr float WalkingDrag = 0.15f;  // of the screen's width
constexpr float DashingStick = 2;
constexpr float ShoveSpeed = 3;

const Registered<Pilot> registered;

}  // namespace

void Pilot::Fields(FieldVisitor& f) { f("camera", camera); }

void Pilot::FrameStep() {
  const Input& input = *Input::I();
  Walker& walker = *object->Get<Walker>();
  const Vec2 stick = FingerStick() + KeyStick();
  const float tilt = glm::length(stick);
  // Below 1 the speed grows with the tilt, so 0.5 gives 1.5 metres a second. From 1 up to 2 it
  // stays at 3, which keeps two keys held diagonally (1.41) at a walk, and from 2 on it is 6.
  const float speed = tilt >= DashingStick ? Walker::DashSpeed : Walker::WalkSpeed * std::min(tilt, 1.0f);
  const Quat view = LookRotation(ProjectOnPlane(camera->Forward(), Axis::Up));

  walker.wantedVelocity = view * Normalized(Vec3(stick.x, 0, stick.y)) * speed;
  walker.wantsToAim = input.IsHeld(Key::Space) || input.Touches().size() > 1;
  if (input.WasPressed(Key::P)) walker.PushOver(-object->Forward() * ShoveSpeed);
}

Vec2 Pilot::FingerStick() {
  const std::span<const Touch> touches = Input::I()->Touches();
  if (touches.empty() || touches[0].IsOver()) {
    // Forgetting the start lets the next touch set its own centre.
    touchStart.reset();
    return {};
  }
  if (!touchStart) touchStart = touches[0].position;
  return (touches[0].position - *touchStart) / (WalkingDrag * static_cast<float>(Screen::I()->Size().x));
}

Vec2 Pilot::KeyStick() {
  const Input& input = *Input::I();
  const auto held = [&input](Key letter, Key arrow) { return input.IsHeld(letter) || input.IsHeld(arrow) ? 1 : 0; };
  const Vec2 direction{held(Key::D, Key::Right) - held(Key::A, Key::Left),
                       held(Key::W, Key::Up) - held(Key::S, Key::Down)};
  return input.IsHeld(Key::Shift) ? direction * DashingStick : direction;
}

}  // namespace Qel
