// Physics, paths, animation and IK at work in the tutorial's stage. The scene is content/Walk/Walk.scene.
//   scripts/example walk
//   scripts/example walk --script examples/walk/tour.script
//
// Drag a finger, or hold W A S D or the arrows, to walk; a long drag or Shift dashes. A second finger or Space aims,
// and fires at a target in sight. The wrecking ball on the dock pushes over whoever it meets, and so does P.

#include "engine/app/Application.h"
#include "examples/walk/Town.h"

int main(int argc, char** argv) {
  return Qel::Application::Main(argc, argv, "walk", [] {
    Qel::Town::LoadStage();
    Qel::Town::Populate();
  });
}
