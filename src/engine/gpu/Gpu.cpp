#include "engine/gpu/Gpu.h"

#include "engine/app/Application.h"
#include "engine/app/Screen.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"

namespace Qel {
namespace {

// These live outside the service, because resources still read them after it is destroyed.
Device* currentDevice = nullptr;
uint32_t deviceGeneration = 0;

// A float has millisecond precision for about this many seconds.
constexpr double ShaderTimePeriod = 3600;

const FramePass beginning(FrameStage::Draw, "Gpu", PassOf(&Gpu::BeginFrame), DrawOrder::Begin);

}  // namespace

Device* Gpu::CurrentDevice() { return currentDevice; }

uint32_t Gpu::DeviceGeneration() { return deviceGeneration; }

void Gpu::SetDevice(std::unique_ptr<Device> newDevice) {
  ++deviceGeneration;
  commands.reset();
  device = std::move(newDevice);
  currentDevice = device.get();
  if (device) commands = std::make_unique<CommandBuffer>(*device, globals);
}

CommandBuffer& Gpu::Commands() {
  if (!commands) throw GpuError("there is no graphics device");
  return *commands;
}

RenderTexture& Gpu::ScreenTarget() {
  const Vec2Int size = glm::clamp(Screen::I()->Size(), 1, Image::MaxSide);
  if (!screen || screen->Size() != size) {
    screen = MakeAsset<RenderTexture>(TextureDescription{size}, RenderTexture::WithDepth::Yes);
  }
  return *screen;
}

AssetRef<RenderTexture> Gpu::CaptureScreen() {
  const RenderTexture& last = screen ? *screen : ScreenTarget();
  const AssetRef<RenderTexture> copy = MakeAsset<RenderTexture>(last.Description());
  if (commands) commands->Copy(last, *copy);
  return copy;
}

void Gpu::BeginFrame() {
  if (!commands) return;
  commands->BeginFrame();
  isFrameDrawn = std::exchange(isFrameRequested, false) || !Application::I()->drawsOnRequest;
  globals.Set("_Time", Vec2(std::fmod(Time::Now(), ShaderTimePeriod), std::fmod(Time::Real(), ShaderTimePeriod)));
  if (!isFrameDrawn) return;
  commands->SetTarget(&ScreenTarget(), nullptr);  // as canvases do: some drivers clear too late if the depth differs
  commands->ClearColor({0, 0, 0, 1});
}

}  // namespace Qel
