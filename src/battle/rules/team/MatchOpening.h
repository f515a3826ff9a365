#pragma once

#include <memory>
#include <vector>

#include "engine/object/Asset.h"
#include "engine/scene/SceneObject.h"
#include "engine/task/Task.h"

namespace Qel {

class BusrunController;
class Template;
struct StageSettings;

// What a client shows of the stage before a team battle: the two camera flights, and the detailed blocks wherever the
// camera is about to jump to. The rule owns it.
class MatchOpening : public Object {
 public:
  // In seconds. `stage` may be null.
  static float FlightTime(const StageSettings* stage);

  // Either may be empty.
  MatchOpening(AssetRef<StageSettings> stage, Ref<BusrunController> busrun);
  ~MatchOpening() override;

  // Ends when the blocks around the greeting and along the flights are there, and the cards' pictures.
  Task<> Preload(Vec3 greetingPosition);
  // The greeting's flight, then the destination's.
  void PlayFlights();
  // The rule has moved on: lets go of the flights and their blocks.
  void EndFlights();

 private:
  Task<> PreloadBlocks(Vec3 greetingPosition);
  void KeepDetailed(const Vec3& position);
  void Show(const AssetRef<Template>& flight, std::function<void()> then);
  void WidenDetailForTheRide();

  AssetRef<StageSettings> stage;
  Ref<BusrunController> busrun;
  std::vector<Ref<SceneObject>> objects;  // the flights and the view positions
  std::shared_ptr<void> rendererMemory;   // for the flights, which draw the most triangles
};

}  // namespace Qel
