#pragma once

#include <memory>

#include "engine/gpu/CommandBuffer.h"
#include "engine/object/Service.h"

namespace Qel {

// The order of the passes in FrameStage::Draw.
namespace DrawOrder {
inline constexpr int Begin = -100;  // the screen's target is made ready and cleared
inline constexpr int Cameras = 0;
inline constexpr int Overlay = 100;  // what lies above all cameras
inline constexpr int Show = 200;
}  // namespace DrawOrder

// The device, if there is one, and what is drawn with it. A server and most tests have none: assets load and
// components work all the same, and a pass that draws begins with `if (!Gpu::IsReady()) return;`.
class Gpu : public Service<Gpu> {
 public:
  static bool IsReady() { return CurrentDevice(); }
  static Device* CurrentDevice();
  // Returns a number that is different for every device that the program creates.
  static uint32_t DeviceGeneration();

  // What was on the device before is forgotten, and made again when it is next drawn. Null leaves none.
  void SetDevice(std::unique_ptr<Device> newDevice);
  // Throws GpuError without a device.
  CommandBuffer& Commands();
  // Where every frame is drawn, window or not: as large as Screen, with depth. Between frames it holds the last one.
  RenderTexture& ScreenTarget();
  // A copy of the last finished frame.
  AssetRef<RenderTexture> CaptureScreen();

  // With Application::drawsOnRequest, a frame reaches the screen's target only if this was called before its Draw
  // stage. The other frames are culled and counted as ever, and cameras with a target of their own still draw.
  void RequestFrame() { isFrameRequested = true; }
  // Whether the latest frame was drawn to the screen's target. If not, that holds an older picture.
  bool IsFrameDrawn() const { return isFrameDrawn; }

  void BeginFrame();

  PropertyBlock globals;  // for all shaders

 private:
  void OnDestroy() override { SetDevice(nullptr); }

  std::unique_ptr<Device> device;
  std::unique_ptr<CommandBuffer> commands;
  AssetRef<RenderTexture> screen;
  bool isFrameRequested = false;
  bool isFrameDrawn = true;
};

}  // namespace Qel
