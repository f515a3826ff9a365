// A contact sheet of effects: one row for each that is named, from its start on the left to its end on the right.
// Their forward axis points to the right. An effect that lasts is stopped before the last two pictures.
//   scripts/example effect base/burst battle_common/fx_bill_01 --headless --stepped --screen 1280x320 --out sheet.png

#include <fstream>

#include "engine/app/Application.h"
#include "engine/app/Option.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/gpu/Gpu.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "render/effects/DestroyTimer.h"
#include "render/effects/InOutEffect.h"

namespace Qel {
namespace {

Option out("out", "FILE", "where the sheet is written; effect.png without it");
Option cell("cell", "METRES", "the side of one picture; 4 without it");

constexpr float Shares[] = {0.04f, 0.1f, 0.18f, 0.28f, 0.4f, 0.55f, 0.72f, 0.88f};  // of an effect's time
constexpr float StopShare = 0.62f;
constexpr float LongestTime = 1.6f;
constexpr float ShotTime = 2;

constexpr std::string_view Studio = R"({"children": [
  {"name": "Camera", "rotation": [28, 0, 0], "components": {"Camera": {
    "background": "#8b81ad", "clear": "Color", "orthographic": true, "nearClip": -50, "farClip": 50, "shadows": false}}},
  {"name": "Sun", "rotation": [50, 28, 0], "components": {"Light": {"intensity": 0.7}}}]})";

// Starts each picture's effect so early that it has the right age when the sheet is taken.
class Sheet : public Component {
 public:
  struct Picture {
    AssetRef<Template> effect;
    Vec3 place;
    float startTime;
    float stopTime;
    Ref<SceneObject> instance;
  };

  void FrameStep() override {
    for (Picture& picture : pictures) {
      if (picture.effect && Time::Now() >= picture.startTime) {
        picture.instance = Instantiate(std::exchange(picture.effect, nullptr), picture.place, FromEuler({0, 70, 0}));
        if (const auto phases = picture.instance->Get<InOutEffect>()) phases->PlayIn(/*reset=*/true);
      }
      const auto phases = picture.instance ? picture.instance->Get<InOutEffect>() : nullptr;
      if (phases && phases->IsInPlayIn() && Time::Now() >= picture.stopTime) phases->PlayOut(/*reset=*/true, 0);
    }
  }

  std::vector<Picture> pictures;
};

void WriteSheet() {
  if (Time::Now() < ShotTime || !Gpu::IsReady()) return;
  const Bytes png = Gpu::I()->ScreenTarget().ReadPixels().EncodePng();
  std::ofstream(out.Text("effect.png"), std::ios::binary)
      .write(reinterpret_cast<const char*>(png.data()), std::ssize(png));
  Application::I()->Quit();
}

const FramePass writing(FrameStage::EndOfFrame, "Sheet", &WriteSheet);

void Start() {
  Application::I()->drawsOnRequest = false;  // a steady picture is read at the end
  BuiltinAssets::I()->Mount(QEL_SERVED_CONTENT);
  const auto noAssets = [](std::string_view) { return AssetRef<Asset>(); };
  Camera& camera = *Instantiate(Template::FromJson(Json::Parse(Studio), "studio", noAssets))->GetInChildren<Camera>();
  Sheet& sheet = *camera.object->Add<Sheet>();
  const std::vector<std::string>& names = Application::I()->arguments;
  const auto side = static_cast<float>(cell.Number(4));
  const Vec2 grid(std::size(Shares), names.size());
  camera.orthographicSize = side * std::max(grid.y, grid.x / camera.Aspect()) / 2;

  for (size_t row = 0; row < names.size(); ++row) {
    const auto effect = BuiltinAssets::I()->LoadNow<Template>("Fx/" + names[row] + ".prefab");
    const Ref<DestroyTimer> timer = effect->Root().Get<DestroyTimer>();
    const float seconds = timer ? std::min(timer->duration, LongestTime) : LongestTime;
    for (size_t column = 0; column < std::size(Shares); ++column) {
      const Vec2 place = (Vec2(column + 0.5f, grid.y - row - 0.6f) - grid / 2.0f) * side;
      const float start = ShotTime - Shares[column] * seconds;
      sheet.pictures.push_back(
          {effect, camera.object->PointToWorld(Vec3(place, 0)), start, start + StopShare * seconds, {}});
    }
  }
}

}  // namespace
}  // namespace Qel

int main(int argc, char** argv) { return Qel::Application::Main(argc, argv, "effect", &Qel::Start); }
