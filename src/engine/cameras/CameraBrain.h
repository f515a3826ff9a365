#pragma once

#include <vector>

#include "engine/base/Curve.h"
#include "engine/cameras/VirtualCamera.h"

namespace Qel {

// "In" is how a blend arrives at the new camera, and "out" how it leaves the old one.
enum class BlendStyle { Cut, EaseInOut, EaseIn, EaseOut, HardIn, HardOut, Linear, Custom };

// How a brain goes from one camera to another.
struct CameraBlend {
  void Fields(FieldVisitor& f);
  float Duration() const { return style == BlendStyle::Cut ? 0 : time; }
  // The new camera's share after `elapsed` seconds.
  float WeightAt(float elapsed) const;

  BlendStyle style = BlendStyle::EaseInOut;
  float time = 0.5f;
  Curve curve;  // of the Custom style, over 0 to 1
};

// Moves the Camera on its object to the virtual camera of the highest priority, in FrameStage::Cameras, and blends when
// that changes. While no virtual camera of its channel has a priority above 0, it leaves the Camera alone.
class CameraBrain final : public Component {
 public:
  // The blend between two cameras, by their objects' names. An empty name stands for any camera.
  struct CustomBlend {
    void Fields(FieldVisitor& f);

    std::string from;
    std::string to;
    CameraBlend blend;
  };
  struct RunningBlend {
    Ref<VirtualCamera> from;  // empty if that camera has been destroyed
    Ref<VirtualCamera> to;
    float duration = 0;
    float weight = 0;
  };

  void Fields(FieldVisitor& f) override;

  // The camera that it shows, or blends to.
  Ref<VirtualCamera> ActiveCamera() const { return shots.empty() ? nullptr : shots.back().camera; }
  // The one that its next update will go to.
  Ref<VirtualCamera> BestCamera() const;
  bool IsBlending() const { return shots.size() > 1; }
  std::optional<RunningBlend> ActiveBlend() const;
  // Its next update jumps to the best camera, without a blend and without damping.
  void Cut() { isCutDue = true; }

  void Update();

  std::string channel;
  CameraBlend defaultBlend;
  // An entry with both names wins, then one that names only `to`, then one that names only `from`.
  std::vector<CustomBlend> customBlends;

 private:
  // One camera that has a share in the picture. Each is blended over all before it, so a blend may be interrupted.
  struct Shot {
    Ref<VirtualCamera> camera;
    std::string name;
    CameraState state;  // stays as it was last if the camera goes
    CameraBlend blend;
    float elapsed = 0;
  };

  void OnEnable() override { Cut(); }
  const CameraBlend& BlendBetween(std::string_view from, std::string_view to) const;
  CameraState Mix();

  std::vector<Shot> shots;
  bool isCutDue = false;
};

}  // namespace Qel
