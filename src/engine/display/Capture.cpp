/*
 * Saves the screen as PNG files, on request or at a steady rate for the options here. One pass
 * asks for a frame before drawing starts, and another writes it at the end of that frame. Pixels
 * are read on the calling thread, while encoding and writing run as a job.
 */
#include "engine/display/Capture.h"

#include "engine/app/Application.h"
#include "engine/app/Option.h"
#include "engine/base/Log.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/gpu/Gpu.h"
#include "engine/storage/Files.h"
#include "engine/task/Awaiters.h"
#include "engine/task/Jobs.h"

namespace Qel {
namespace {

Option capture("capture", "FOLDER", "write a picture of the screen into this folder every second");
Option captureRate("capture-rate", "N", "write so many pictures a second: for a film");

// Writes 0001.png after one interval, 0002.png after two, and so on.
class Capture : public Service<Capture> {
 public:
  void RequestIfDue() {
    constexpr double Rounding = 1e-3;  // sixty stepped frames add up to slightly less than a second
    // At rate 2, 1.5 seconds give picture 3. After a long frame the number may jump, and the
    // skipped pictures are never written.
    const int number = static_cast<int>((Time::Real() - start + Rounding) * rate);
    isDue = std::exchange(lastNumber, number) != number && Gpu::IsReady();
    if (isDue) Gpu::I()->RequestFrame();
  }
  void WriteIfDue() {
    if (isDue) Write(lastNumber).Ignore();
  }

 private:
  // A picture that can't be written makes the run fail.
  static Task<> Write(int number) {
    try {
      co_await SaveScreenPicture(std::filesystem::path(capture.Text()) / fmt::format("{:04}.png", number));
    } catch (const std::system_error& error) {
      Log::Error("--capture can't write its picture: {}", error.what());
      Application::I()->Quit(1);
    }
  }

  const double start = Time::Real();
  const double rate = captureRate.Number(1);
  int lastNumber = 0;
  bool isDue = false;
};

const FramePass starting(FrameStage::Startup, "Capture", [] {
  if (capture) Capture::I();
});
const FramePass requesting(FrameStage::Draw, "Capture", PassOf(&Capture::RequestIfDue), DrawOrder::Begin - 1);
const FramePass writing(FrameStage::EndOfFrame, "Capture", PassOf(&Capture::WriteIfDue));

Task<> SaveNextFrame(std::filesystem::path file) {
  // Waits for a frame end at which the frame was drawn; SaveScreenPicture then takes its direct
  // path rather than coming back here.
  Gpu::I()->RequestFrame();
  while (!Gpu::I()->IsFrameDrawn()) co_await EndOfFrame();
  co_await SaveScreenPicture(file);
}

}  // namespace

Task<> SaveScreenPicture(std::filesystem::path file) {
  if (!Gpu::IsReady()) throw GpuError("there is no picture to write to " + file.string());
  if (!Gpu::I()->IsFrameDrawn()) return SaveNextFrame(std::move(file));
  // The path is made absolute and the pixels are read before the job starts, so later frames or a
  // changed working folder can't affect the picture.
  return RunJob([file = std::filesystem::absolute(file), image = Gpu::I()->ScreenTarget().ReadPixels()]() mutable {
    for (Color32& pixel : image.pixels) pixel.a = UINT8_MAX;  // opaque, as a window shows it
    ReplaceFile(file, image.EncodePng());
  });
}

}  // namespace Qel
