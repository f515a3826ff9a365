#include "render/postfx/PostProcessHandler.h"

#include "engine/volume/Volume.h"

namespace Qel {

const Registered<PostProcessHandler> registered;

void PostProcessHandler::EachRecord(auto visit) {
  visit("bloom", bloom);
  visit("channelMixer", channelMixer);
  visit("chromatic", chromatic);
  visit("colorAdjust", colorAdjust);
  visit("dof", dof);
  visit("lensDistortion", lensDistortion);
  visit("liftGammaGain", liftGammaGain);
  visit("motionBlur", motionBlur);
  visit("vignette", vignette);
  visit("whiteBalance", whiteBalance);
  visit("blur", blur);
  visit("grayScale", grayScale);
  visit("analogGlitch", analogGlitch);
}

void PostProcessHandler::Fields(FieldVisitor& f) {
  EachRecord([&f](const char* name, auto& record) { f(name, record); });
}

void PostProcessHandler::OnEnable() {
  const Ref<Volume> volume = object->Get<Volume>();
  if (!volume || !volume->ProfileInUse()) return;
  EachRecord([&volume](const char*, auto& record) { record.Init(*volume->Profile()); });
}

// Late, so that what a clip has animated shows in the same frame.
void PostProcessHandler::LateStep() {
  EachRecord([](const char*, auto& record) { record.Apply(); });
}

}  // namespace Qel
