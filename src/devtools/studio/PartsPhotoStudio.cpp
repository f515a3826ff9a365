/*
 * Places the models of one gang's costume parts, groups them into pages and saves pictures of
 * those pages. CreateParts fills captureDataList and partsRoot from the catalogue rows that pass
 * the dropdowns; ShowParts then switches on the models of one page and frames the camera on them.
 * PlayCapture walks from the current page to the last, and CaptureEveryPart repeats build and
 * capture gang by gang. CreateParts and PlayCapture share isBusy, so neither starts while the
 * other runs, and DoCapture saves whichever page ShowParts chose last.
 */
#include "devtools/studio/PartsPhotoStudio.h"

#include <fmt/format.h>

#include "assets/ResourceManager.h"
#include "character/ActorPartsLinkKari.h"
#include "core/timeline/PlayableDirectorExt.h"
#include "devtools/studio/Capture.h"
#include "devtools/studio/StudioModels.h"
#include "engine/base/Finally.h"
#include "engine/fields/Fields.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "proto/tables/GangData.pb.h"
#include "proto/tables/GangPartsData.pb.h"

namespace Qel {
namespace {

using Kind = Game::PartsKind;

// The entries of the kinds' list. The single kinds follow these two.
constexpr int AllKinds = 0;
constexpr int PartSets = 1;
constexpr Kind ListedKinds[] = {Kind::Head,    Kind::Top, Kind::Bottom,   Kind::WeaponA,
                                Kind::WeaponB, Kind::Eye, Kind::Accessory};
// By the timeline's frames. The frame after these is that of a set.
constexpr Kind FramedKinds[] = {Kind::Head,    Kind::Eye,     Kind::Top,      Kind::Bottom,
                                Kind::WeaponA, Kind::WeaponB, Kind::Accessory};
constexpr int SettleFrames = 15;  // for hair and cloth

const Registered<PartsPhotoStudio> registered;

// Some gangs' weapons come in several templates.
std::vector<std::string_view> WeaponSuffixes(Game::CharacterId gang, Kind kind) {
  using enum Game::CharacterId;
  if ((gang == Electra || gang == Mikado) && kind == Kind::WeaponA) return {"_wL", "_wR"};
  if ((gang == Judgement && kind == Kind::WeaponA) ||
      (gang == Emma && (kind == Kind::WeaponA || kind == Kind::WeaponB)))
    return {"_w1"};
  return {};
}

}  // namespace

void PartsPhotoStudio::Fields(FieldVisitor& f) {
  f("partsRoot", partsRoot);
  f("saveDirectory", saveDirectory);
  f("studioCamera", studioCamera);
  f("pictureSize", pictureSize);
  f("timelineFps", timelineFps);
  f("timeline", timeline);
  f("partsPhotoStudioSettings", partsPhotoStudioSettings);
}

// The target texture has to exist before BuildScreen, which hands it to the preview picture.
// OnGangSelected comes last because it fills the variation dropdown that BuildScreen leaves empty.
void PartsPhotoStudio::OnStart() {
  capture = object->Get<Capture>();
  capture->camera->target = MakeAsset<RenderTexture>(TextureDescription{pictureSize});
  BuildScreen();
  OnGangSelected();
}

void PartsPhotoStudio::BuildScreen() {
  screen = ToolPanel::OnScreen();
  const ToolPanel switches = screen.Row();
  const ToolPanel frames = screen.Column("Frames");
  switches.AddToggle("Hide", [frames] { frames.object->SetActive(!frames.object->IsActiveSelf()); });
  shaderOff = switches.AddToggle("Shader off", [] {});
  shaderOff->SetIsOn(true);

  std::vector<std::string> gangs;
  for (const ::GangData::Item* gang : GangDataCatalog::I()->List()) gangs.push_back(GangDataExt::Name(*gang));
  // These two entries must stay in step with AllKinds and PartSets, and the rest with ListedKinds,
  // since IsSelected goes by position.
  std::vector<std::string> kinds{"ALL", "Set1"};
  for (const Kind kind : ListedKinds) kinds.emplace_back(NameOf(kind));
  gangSelect = frames.AddDropdown("Gang", gangs, [this] { OnGangSelected(); });
  variationSelect = frames.AddDropdown("Variation", {});
  partsKindSelect = frames.AddDropdown("Kind", kinds);

  const ToolPanel buttons = frames.Row();
  buttons.AddButton("Build", [this] { CreateParts().EndWith(this).Ignore(); });
  buttons.AddButton("Capture", [this] { DoCapture(); });
  buttons.AddButton("Capture all", [this] { PlayCapture().EndWith(this).Ignore(); });
  slider = frames.AddSlider("Page", 0, 0, [this] {
    // The slider is ignored while pages are being placed or saved, as captureDataList may be half
    // filled then.
    if (!isBusy) ShowParts(std::lround(slider->Value()));
  });
  txtPage = ToolPanel(slider->object->Parent()).AddLabel("0/0");
  txtFileName = frames.Row().AddLabel("ファイル名");
  screen.AddPicture()->SetTexture(capture->camera->target);
}

const ::GangData::Item& PartsPhotoStudio::SelectedGang() const {
  return *GangDataCatalog::I()->List()[gangSelect->Value()];
}

void PartsPhotoStudio::OnGangSelected() {
  std::vector<std::string> variations{"ALL"};
  for (const PartRow* row : GangPartsDataCatalog::I()->FindByGang(SelectedGang().id())) {
    const std::string number = std::to_string(row->variation());
    if (Kind(row->type()) != Kind::Face && std::ranges::count(variations, number) == 0) variations.push_back(number);
  }
  variationSelect->SetOptions(std::move(variations));
}

bool PartsPhotoStudio::IsSelected(const PartRow& row) const {
  const int variation = variationSelect->Value();
  if (variation > 0 && variationSelect->Options()[variation] != std::to_string(row.variation())) return false;
  if (partsKindSelect->Value() == AllKinds) return Kind(row.type()) != Kind::Face;
  if (partsKindSelect->Value() == PartSets) return row.issetpart();
  // Entry 3 gives 3 - 1 - 1 = 1, which is Top.
  return Kind(row.type()) == ListedKinds[partsKindSelect->Value() - PartSets - 1];
}

Task<> PartsPhotoStudio::CreateParts() {
  if (std::exchange(isBusy, true)) co_return;
  const Finally done([this] { isBusy = false; });
  for (SceneObject& model : partsRoot->Children()) DestroyNow(&model);
  captureDataList.clear();

  const ::GangData::Item& gang = SelectedGang();
  const auto id = static_cast<Game::CharacterId>(gang.id());
  // The defaults are children of partsRoot too, but no page lists these models; ShowDefaultParts
  // switches them on where they are needed. One that could not be placed is stored empty and
  // skipped there.
  for (const Kind kind : {Kind::Head, Kind::Face, Kind::Eye}) {
    const Ref<SceneObject> model = co_await PlaceRow(id, kind, gang.defaultvariation(), gang.defaultcolor());
    defaultParts[kind] = model;
  }
  for (const PartRow* row : GangPartsDataCatalog::I()->FindByGang(gang.id())) {
    if (!IsSelected(*row)) continue;
    const Ref<SceneObject> model = co_await PlaceRow(id, Kind(row->type()), row->variation(), row->color());
    if (model) AddToPages(*row, model);
  }

  PlayableDirectorExt::BindAndClear(*timeline, fmt::format("ch_{:03}_Track", gang.id()), studioCamera);
  // The size becomes a float before 1 is taken off, so an empty list gives -1, which is raised to
  // 0. An unsigned 0 - 1 would wrap to a huge value.
  slider->SetRange(0, std::max(static_cast<float>(captureDataList.size()) - 1, 0.0f));
  slider->SetValueWithoutNotify(0);
  txtPage->SetText("0/0");
  txtFileName->SetText("ファイル名");
  ShowParts(0);
}

// The model of one row, posed and switched off; empty if its template is missing.
Task<Ref<SceneObject>> PartsPhotoStudio::PlaceRow(Game::CharacterId gang, Kind kind, int variation, int color) {
  const std::string path = Game::CharacterParts::GetPath(gang, 1, kind, variation, color);
  Ref<SceneObject> model = co_await Place(path, kind);
  if (!model) {
    for (const std::string_view suffix : WeaponSuffixes(gang, kind)) {
      const Ref<SceneObject> piece = co_await Place(path + std::string(suffix), kind);
      if (!piece) co_return nullptr;
      if (!model) model = SceneObject::Create(path, partsRoot);
      // The pieces go under one parent that is off, and are themselves switched on, so ShowParts
      // can show or hide a pair through the parent alone.
      model->SetActive(false);
      piece->SetParent(model);
      piece->SetActive(true);
    }
    if (model && model->ChildCount() > 1) co_return model;  // a pair of weapons is not posed
  }
  const AssetRef<AnimationClip> pose = partsPhotoStudioSettings->GetAnimationClip(gang, kind);
  if (model && pose) StudioModels::Pose(*model, pose);
  co_return model;
}

// Returns an empty reference when there is no linked model, which makes PlaceRow try the suffixes.
// The shader toggle is read here, so changing it later reaches these models only through a new
// build.
Task<Ref<SceneObject>> PartsPhotoStudio::Place(std::string path, Kind kind) {
  const AssetRef<Template> part = co_await ResourceManager::I()->GetOrLoadAsset<Template>(path, "prefab");
  const Ref<SceneObject> linkedModel = ActorPartsLinkKari::ModelOf(part);
  if (!linkedModel) co_return nullptr;
  const Ref<SceneObject> model = Instantiate(*linkedModel, partsRoot);
  model->SetActive(false);
  if (shaderOff->IsOn()) {
    StudioModels::RemoveOutline(*model);
    StudioModels::SetSkinBlend(*model, partsPhotoStudioSettings->GetSkinBlendSetting(kind));
  }
  co_return model;
}

// The parts of one variation and colour share a set's page.
void PartsPhotoStudio::AddToPages(const PartRow& row, Ref<SceneObject> model) {
  // A set's name leaves out the kind, so its rows get the same name and meet on one page:
  // variation 3 in colour 2 ends in "01_003_02". The name is both the page's key and the name of
  // the saved file.
  const std::string fileName = partsKindSelect->Value() == PartSets
                                   ? fmt::format("ui_CharaParts_{}{:02}_{:03}_{:02}", SelectedGang().nameelement(), 1,
                                                 row.variation(), row.color())
                                   : GangPartsDataExt::ImagePath(row, /*onlyFileName=*/true);
  auto found = std::ranges::find(captureDataList, fileName, &CaptureData::fileName);
  if (found == captureDataList.end()) found = captureDataList.insert(found, {fileName});
  found->partsList.push_back({Kind(row.type()), model});
}

void PartsPhotoStudio::ShowParts(size_t index) {
  if (index >= captureDataList.size()) return;
  page = index;
  const CaptureData& shown = captureDataList[page];
  // Everything goes off first, the defaults and the last page included, because FrameCamera
  // measures what is active under partsRoot.
  for (SceneObject& model : partsRoot->Children()) model.SetActive(false);
  for (const CaptureData::Item& item : shown.partsList) item.parts->SetActive(true);
  ShowDefaultParts(shown);
  txtPage->SetText(fmt::format("{}/{}", page + 1, captureDataList.size()));
  txtFileName->SetText(shown.fileName);
  FrameCamera(shown);
}

// A head is shown with the default face and eyes, and eyes by themselves with the default head and face.
void PartsPhotoStudio::ShowDefaultParts(const CaptureData& shown) {
  // `item` is the part that the defaults complete: a head anywhere on the page, or eyes that are
  // alone on it. Other pages return without defaults.
  auto item = std::ranges::find(shown.partsList, Kind::Head, &CaptureData::Item::kind);
  if (shown.partsList.size() == 1 && shown.partsList[0].kind == Kind::Eye) item = shown.partsList.begin();
  if (item == shown.partsList.end()) return;
  std::vector<Ref<SceneObject>> models;
  for (const auto& [kind, model] : defaultParts) {
    if (!model || std::ranges::count(shown.partsList, kind, &CaptureData::Item::kind) > 0) continue;
    model->SetActive(true);
    // Place blended the default for its own kind. Here it has to match the part it is shown with,
    // which may differ from page to page.
    if (shaderOff->IsOn())
      StudioModels::SetSkinBlend(*model, partsPhotoStudioSettings->GetSkinBlendSetting(item->kind));
    models.push_back(model);
  }
  models.push_back(item->parts);
  StudioModels::ReplaceMaterial(models);
}

// A single Top has index 2 and, at 30 frames a second, gives 2 / 30, about 0.067 seconds. Several
// parts, or a kind that is not listed, give the frame after the last, 7 / 30. timelineFps must not
// be 0.
double PartsPhotoStudio::GetTimeByKind(std::span<const CaptureData::Item> items) const {
  const Kind* framed = items.size() == 1 ? std::ranges::find(FramedKinds, items[0].kind) : std::end(FramedKinds);
  return static_cast<double>(framed - FramedKinds) / timelineFps;
}

// The timeline is evaluated first, since it turns the rig. The position is set afterwards and so
// replaces one that a track may have written.
void PartsPhotoStudio::FrameCamera(const CaptureData& shown) const {
  timeline->SetTime(GetTimeByKind(shown.partsList));
  timeline->Evaluate();

  // Eyes by themselves are measured alone. The default head and face are switched on as well and
  // would push the camera back.
  const bool isEyes = shown.partsList.size() == 1 && shown.partsList[0].kind == Kind::Eye;
  const Bounds bounds = StudioModels::ShownBounds(isEyes ? *shown.partsList[0].parts : *partsRoot);
  // Extents of length 1 and a field of view of 60 degrees give 1 / tan(30), about 1.73. The camera
  // backs away by this much along the rig's own axis.
  const float distance = glm::length(bounds.extents) / std::tan(Radians(capture->camera->fieldOfView / 2));
  studioCamera->SetPosition(bounds.center);
  capture->camera->object->SetLocalPosition(-Axis::Forward * distance);
}

void PartsPhotoStudio::DoCapture() const {
  if (page < captureDataList.size()) capture->SaveCapture(saveDirectory, captureDataList[page].fileName);
}

// From the page that is shown to the last.
Task<> PartsPhotoStudio::PlayCapture() {
  if (std::exchange(isBusy, true)) co_return;
  const Finally done([this] { isBusy = false; });
  for (size_t index = page; index < captureDataList.size(); ++index) {
    slider->SetValueWithoutNotify(static_cast<float>(index));
    ShowParts(index);
    co_await NextFrame(SettleFrames);
    // Hair and cloth have moved since ShowParts framed the page, so the camera is framed again on
    // where they came to rest.
    FrameCamera(captureDataList[index]);
    DoCapture();
  }
}

// The kind dropdown is not touched here, so "ALL" must be chosen for all kinds to be saved.
// CreateParts ends by showing page 0, so PlayCapture goes through the whole list that is counted.
Task<int> PartsPhotoStudio::CaptureEveryPart(std::string folder) {
  saveDirectory = std::move(folder);
  screen.object->SetActive(false);
  capture->camera->SetEnabled(false);  // only the pictures that are saved are drawn
  int count = 0;
  for (int gang = 0; gang < std::ssize(gangSelect->Options()); ++gang) {
    gangSelect->SetValue(gang);
    co_await CreateParts();
    co_await PlayCapture();
    count += static_cast<int>(captureDataList.size());
  }
  co_return count;
}

}  // namespace Qel
