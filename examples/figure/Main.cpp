// Contact sheets for whoever works on the figure: a row of poses for each clip that is named, or else the outfits.
//   scripts/example figure --screen 1600x900
//   scripts/example figure run dodge_front win --turn 90 --screen 1600x900

#include "engine/animation/PoseMixer.h"
#include "engine/app/Application.h"
#include "engine/app/Option.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"

namespace Qel {
namespace {

// Without this option the figures are turned by ThreeQuarterView, which Start passes along.
Option turn("turn", "DEGREES", "how far the figures are turned away from the camera");

constexpr int PosesInARow = 9;
constexpr Vec2 ClipCell{1.45f, 2.25f};
constexpr Vec2 OutfitCell{1.05f, 2.1f};
// The figures stand at z 0, so the studio's clip planes at 35 and 45 leave 5 units before and
// behind them. A change here needs new planes too.
constexpr float CameraDistance = 40;

constexpr std::string_view Studio = R"({"children": [
  {"name": "Camera", "components": {"Camera": {"background": "#e9e4f5", "nearClip": 35, "farClip": 45,
                                               "shadows": false, "antiAliasing": "Fast"}}},
  {"name": "Sun", "rotation": [32, 28, 0], "components": {"Light": {"color": "#fff0d8", "intensity": 0.7}}},
  {"name": "Air", "components": {"Environment": {"ambientSky": "#a5a8dc", "ambientGround": "#ac94b4"},
                                 "InkLines": {"fadeDistance": 500}}}]})";

// Freezes one figure in one pose. It loads the prefab, switches off the components on the figure's
// root so that they don't move it afterwards, and then writes the clip's pose at the given second.
// A yaw of 0 faces the camera, which stands at negative z.
void Show(std::string_view outfit, const AssetRef<AnimationClip>& clip, float seconds, const Vec2& place, float yaw) {
  const auto figure = BuiltinAssets::I()->LoadNow<Template>(fmt::format("Actors/Figures/{}.prefab", outfit));
  const Ref<SceneObject> object = Instantiate(figure, Vec3(place, 0), FromEuler({0, 180 - yaw, 0}));
  for (const Ref<Component>& mover : object->GetAll<Component>()) mover->SetEnabled(false);
  PoseMixer mixer;
  mixer.Add(*object, clip, seconds, 1);
  mixer.EndLayer();
  mixer.Apply();
}

AssetRef<AnimationClip> LoadClip(std::string_view name) {
  return BuiltinAssets::I()->LoadNow<AnimationClip>(fmt::format("Actors/Common/Clips/{}.anim", name));
}

// Each returns the room that it has filled. The first figure stands at the origin; the others go right and up.
Rect ShowClips(const std::vector<std::string>& names, float yaw) {
  const auto rows = static_cast<float>(names.size());
  float row = rows;
  for (const std::string& name : names) {
    const AssetRef<AnimationClip> clip = LoadClip(name);
    // Rows are filled from the top: three names get rows 2, 1 and 0, so the sheet reads in the
    // order of the arguments.
    --row;
    for (float pose = 0; pose < PosesInARow; ++pose) {
      // A loop ends where it begins, so its ninth pose stops one step short: a loop of 1.8 seconds
      // is shown from 0 to 1.6. Another clip of that length is shown up to its end at 1.8.
      const float seconds = clip->length * pose / (clip->loop ? PosesInARow : PosesInARow - 1);
      Show("Bomber", clip, seconds, ClipCell * Vec2(pose, row), yaw);
    }
  }
  return {-ClipCell.x / 2, 0, ClipCell.x * PosesInARow, ClipCell.y * rows};
}

Rect ShowOutfits(float yaw) {
  float column = 0;
  for (const std::string_view outfit : {"Bomber", "Hoodie", "RedBomber"}) {
    Show(outfit, LoadClip("idle"), 0, {OutfitCell.x * column++, 0}, yaw);
  }
  return {-OutfitCell.x / 2, 0, OutfitCell.x * column, OutfitCell.y};
}

void Start() {
  constexpr float Margin = 1.06f;
  constexpr float ThreeQuarterView = 25;
  BuiltinAssets::I()->Mount(QEL_SERVED_CONTENT);
  const std::vector<std::string>& clips = Application::I()->arguments;
  const auto yaw = static_cast<float>(turn.Number(ThreeQuarterView));
  const Rect room = clips.empty() ? ShowOutfits(yaw) : ShowClips(clips, yaw);

  const auto noAssets = [](std::string_view) { return AssetRef<Asset>(); };
  Camera& camera = *Instantiate(Template::FromJson(Json::Parse(Studio), "studio", noAssets))->GetInChildren<Camera>();
  // The tighter side decides. Three clips fill 13.05 by 6.75 units; at 1600x900 that width needs a
  // height of 7.34, and the margin makes it 7.78.
  const float height = Margin * std::max(room.height, room.width / camera.Aspect());
  camera.object->SetPosition({room.Center(), -CameraDistance});
  // Half the height over the distance is the tangent of half the angle: 7.78 units at 40 give
  // about 11 degrees.
  camera.fieldOfView = 2 * Degrees(std::atan(height / 2 / CameraDistance));
}

}  // namespace
}  // namespace Qel

int main(int argc, char** argv) { return Qel::Application::Main(argc, argv, "figure", &Qel::Start); }
