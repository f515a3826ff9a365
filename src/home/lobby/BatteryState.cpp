#include <fmt/format.h>

#include "core/helpers/Numbers.h"
#include "engine/app/Application.h"
#include "engine/display/Display.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/Text.h"
#include "online/platform/DeviceUtility.h"

namespace Qel {
namespace {

// Shows the device's battery.
class BatteryState final : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("imgPower", imgPower);
    f("imgCharging", imgCharging);
    f("txtPower", txtPower);
    f("colNormal", colNormal);
    f("colCharging", colCharging);
    f("colWarning", colWarning);
    f("Threshold", threshold);
    f("updateIntervalSec", updateIntervalSec);
  }

  void FrameStep() override {
    timeElapsed += Time::Delta();
    if (timeElapsed >= updateIntervalSec) SetBatteryStatus();
  }

 private:
  void OnStart() override {
    SetBatteryStatus();
    Application::I()->pausedChanged.Add(this, [this](bool isPaused) {
      if (!isPaused) SetBatteryStatus();
    });
    Display::I()->focusGained.Add(this, &BatteryState::SetBatteryStatus);
  }

  void SetBatteryStatus() {
    using enum BatteryReading::Status;
    timeElapsed = 0;
    const BatteryReading battery = DeviceUtility::Battery();
    const bool isKnown = battery.level >= 0 && battery.status != Unknown;
    const bool isCharging = battery.level >= 0 && battery.status == Charging;
    const int percent = Round(battery.level * 100);
    txtPower->SetText(isKnown ? fmt::format("{}%", percent) : "---%");
    imgPower->SetFillAmount(float(percent / 5 * 5) / 100);  // in whole steps
    imgPower->SetColor(isCharging ? colCharging : isKnown && percent <= threshold ? colWarning : colNormal);
    imgCharging->SetActive(isCharging);
  }

  Ref<FillableGraphic> imgPower;
  Ref<SceneObject> imgCharging;
  Ref<Text> txtPower;
  Color colNormal;
  Color colCharging;
  Color colWarning;
  float threshold = 30;  // in per cent
  float updateIntervalSec = 15;
  float timeElapsed = 0;
};

const Registered<BatteryState> registered;

}  // namespace
}  // namespace Qel
