#pragma once

#include "character/PartsPhotoStudioSettings.h"
#include "devtools/ToolPanel.h"
#include "engine/scene/Template.h"
#include "proto/tables/Forward.h"

namespace Qel {

class Capture;
class PlayableDirector;

// The developers' scene that makes the icons of the costume parts. It places the chosen parts, one part or one set to a
// page, and saves pages through the Capture on its object. A timeline turns the camera's rig: a track for each gang, a
// frame for each kind of part. The camera then moves in until the page fills the picture.
class PartsPhotoStudio : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  // Saves every part but the faces, of every gang. Returns the number of pictures.
  Task<int> CaptureEveryPart(std::string folder);

  Ref<SceneObject> partsRoot;
  std::string saveDirectory = "CaptureImages";
  Ref<SceneObject> studioCamera;  // the rig, with the camera below it
  Vec2Int pictureSize{512, 512};
  int timelineFps = 30;
  Ref<PlayableDirector> timeline;
  AssetRef<PartsPhotoStudioSettings> partsPhotoStudioSettings;

 private:
  using Kind = Game::PartsKind;
  using PartRow = ::GangPartsData::Item;

  // One page.
  struct CaptureData {
    struct Item {
      Kind kind;
      Ref<SceneObject> parts;
    };

    std::string fileName;
    std::vector<Item> partsList;
  };

  void OnStart() override;
  void OnDestroy() override { Destroy(screen.object); }
  void BuildScreen();
  void OnGangSelected();
  const ::GangData::Item& SelectedGang() const;
  bool IsSelected(const PartRow& row) const;

  Task<> CreateParts();
  Task<Ref<SceneObject>> PlaceRow(Game::CharacterId gang, Kind kind, int variation, int color);
  Task<Ref<SceneObject>> Place(std::string path, Kind kind);
  void AddToPages(const PartRow& row, Ref<SceneObject> model);

  void ShowParts(size_t index);
  void ShowDefaultParts(const CaptureData& shown);
  double GetTimeByKind(std::span<const CaptureData::Item> items) const;
  void FrameCamera(const CaptureData& shown) const;
  void DoCapture() const;
  Task<> PlayCapture();

  ToolPanel screen;
  Ref<Dropdown> gangSelect, variationSelect, partsKindSelect;
  Ref<Slider> slider;
  Ref<Text> txtPage, txtFileName;
  Ref<Toggle> shaderOff;  // outlines are removed, and the skin is blended

  Ref<Capture> capture;
  std::vector<CaptureData> captureDataList;
  std::map<Kind, Ref<SceneObject>> defaultParts;  // the head, face and eyes that complete a head or a pair of eyes
  size_t page = 0;
  bool isBusy = false;  // placing or saving pages
};

}  // namespace Qel
