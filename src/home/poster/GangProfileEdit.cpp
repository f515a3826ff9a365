/*
 * Lets the player edit the posters of their gangs and sends one back on closing. The presenter
 * fetches the posters and hands them to the view, which keeps them in profileList and shows the
 * one at `current`. Background, frame and pose id are written to that list as soon as they are
 * chosen, while the stickers and the model's placement live only in the scene. Poster joins the
 * two, so it has to run while the scene still stands. Listen only connects events; the first
 * poster is drawn when the view opens, by which time Setup must have filled the list.
 */
#include "home/poster/GangProfileEdit.h"

#include "core/OpenViewCancelledException.h"
#include "engine/fields/Fields.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/scroll/ScrollView.h"
#include "home/poster/GangProfilePalette.h"
#include "home/poster/GangProfileStamp.h"
#include "home/stage/ModelView.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/masterdata/catalogs/ProfileCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/net/HomeRequest.h"
#include "online/net/ProtocolEx.h"
#include "online/user/UserData.h"
#include "proto/home.pb.h"
#include "proto/tables/ProfileBackground.pb.h"
#include "proto/tables/ProfileFrame.pb.h"
#include "proto/tables/ProfileIcon.pb.h"
#include "proto/tables/ProfilePose.pb.h"
#include "proto/tables/ProfileStamp.pb.h"
#include "ui/framework/manager/IHomeState.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/framework/widgets/ButtonToggle.h"
#include "ui/framework/widgets/TabPanels.h"

namespace Qel {
namespace {

const Registered<GangProfileEditView, GangProfileEditPresenter> registered;

// Of these rows, those that are free for all or the player's.
std::vector<GangProfilePalette::Choice> OpenChoices(const auto& rows, const auto& ownedIds, auto pictureOf) {
  std::vector<GangProfilePalette::Choice> choices;
  for (const auto* row : rows) {
    // Type 0 is open to everyone, and any other type needs its id among the owned ones. Rows 1
    // (type 0), 2 (type 1) and 3 (type 1) with the owned id 3 give the choices 1 and 3, in the
    // order of the rows.
    if (row->type() == 0 || std::ranges::find(ownedIds, row->id()) != ownedIds.end())
      choices.push_back({row->id(), pictureOf(*row)});
  }
  return choices;
}

::common::HomeVector2 ToHome(Vec2 vector) {
  ::common::HomeVector2 result;
  result.set_x(vector.x);
  result.set_y(vector.y);
  return result;
}

}  // namespace

void GangProfileEditView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("GangSelectDropdown", GangSelectDropdown);
  f("LeftButton", LeftButton);
  f("RightButton", RightButton);
  f("CloseButton", CloseButton);
  // A picture slot is bound through its inner image, as the slot itself is not a reference to
  // something in the scene.
  f("BackgroundImage", BackgroundImage.image);
  f("FrameImage", FrameImage.image);
  f("ContentRect", ContentRect);
  f("ModelView", ModelView);
  f("ModelController", ModelController);
  f("DefaultStamp", DefaultStamp);
  f("PosePane", PosePane);
  f("StampStatusPane", StampStatusPane);
  f("StampRemovePane", StampRemovePane);
  f("RotationToggle", RotationToggle);
  f("ScaleToggle", ScaleToggle);
  f("MoveToggle", MoveToggle);
  f("EyeToggle", EyeToggle);
  f("OwnStampNumText", OwnStampNumText);
  f("TotalStampNumText", TotalStampNumText);
  f("OwnIconNumText", OwnIconNumText);
  f("TotalIconNumText", TotalIconNumText);
  f("palettes", palettes);
  f("PosePalette", PosePalette);
  f("IconPalette", IconPalette);
  f("StampPalette", StampPalette);
  f("FramePalette", FramePalette);
  f("BackgroundPalette", BackgroundPalette);
  f("PaletteExpandToggle", PaletteExpandToggle);
  f("paletteArea", paletteArea);
}

// Two fingers change a sticker's size.
void GangProfileEditView::OnEnable() { Input::I()->multiTouchEnabled = true; }
void GangProfileEditView::OnDisable() {
  if (IHomeState::IsRunning()) Input::I()->multiTouchEnabled = false;  // a battle that has begun needs it
}

void GangProfileEditView::Listen() {
  OnViewOpen.Add(this, [this] { ChangeGang(0); });  // the model's view doesn't exist before
  GangSelectDropdown->onValueChanged.Add(this, &GangProfileEditView::ChangeGang);
  // The arrows only move the dropdown; ChangeGang listens to that. Adding the size keeps the
  // remainder from going negative: with 3 gangs, a step of -1 from 0 gives (0 - 1 + 3) % 3 = 2.
  // The size is read at each press because the list is still unfilled when Listen connects the
  // buttons.
  const auto step = [this](int count) {
    const int size = int(profileList.size());
    GangSelectDropdown->SetValue((current + count + size) % size);
  };
  LeftButton->onClick.Add(this, [step] { step(-1); });
  RightButton->onClick.Add(this, [step] { step(1); });

  const std::pair<Ref<ButtonToggle>, Mode> tools[] = {
      {RotationToggle, Mode::Rotation}, {ScaleToggle, Mode::Scale}, {MoveToggle, Mode::Move}, {EyeToggle, Mode::None}};
  for (const auto& [tool, mode] : tools) tool->OnToggleOn.Add(this, [this, mode] { ModelController->mode = mode; });
  EyeToggle->OnClick.Add(this, &GangProfileEditView::UnselectStamps);  // also while it is on
  const Ref<StampCanvas> canvas = ContentRect->Get<StampCanvas>();
  // The canvas raises onPressed before it looks for a sticker under the finger, so clearing the
  // frames here can't undo the selection that the same press goes on to make.
  canvas->onPressed.Add(this, &GangProfileEditView::UnselectStamps);
  canvas->onSelected.Add(this, &GangProfileEditView::PutToolDown);

  PosePalette->OnPress.Add(this, [this](int id) {
    // The id goes both into the stored poster and to the model. The model's pose is copied and put
    // back with only the id changed, so that its position, rotation and scale stay as the player
    // left them.
    profileList[current].mutable_poseinfo()->set_poseid(id);
    ModelPose pose = ModelView->Pose();
    pose.poseId = id;
    ModelView->SetPose(pose);
  });
  // Each press on an icon or a stamp adds another sticker, so the same one can be on the poster
  // several times. A frame or a background replaces the one before.
  IconPalette->OnPress.Add(this, [this](int id) { AddSelected(id, /*isStamp=*/false); });
  StampPalette->OnPress.Add(this, [this](int id) { AddSelected(id, /*isStamp=*/true); });
  FramePalette->OnPress.Add(this, &GangProfileEditView::SetFrame);
  BackgroundPalette->OnPress.Add(this, &GangProfileEditView::SetBackground);
  palettes->onSelected.Add(this, &GangProfileEditView::ShowPalette);
  PaletteExpandToggle->OnToggle.Add(this, &GangProfileEditView::SetPaletteSize);
}

void GangProfileEditView::Setup(const ::Home::GetGangProfile_Res& answer) {
  profileList.assign(answer.gangprofile().begin(), answer.gangprofile().end());
  std::vector<std::string> names;
  for (const ::common::GangProfile& profile : profileList) {
    const auto* gang = GangDataCatalog::I()->FindById(profile.gang().id());
    // A gang without a row still gets an entry, with an empty name. Leaving it out would shift the
    // later names, and the dropdown's index is used directly as the index into profileList.
    names.push_back(gang ? GangDataExt::Name(*gang) : "");
  }
  GangSelectDropdown->SetOptions(std::move(names));
  SetupPalettes(answer);
  ShowPane(PosePane);
}

void GangProfileEditView::SetupPalettes(const ::Home::GetGangProfile_Res& answer) const {
  // Poses have no picture, which makes the palette show their numbers.
  const auto noPicture = [](const auto&) { return std::string(); };
  PosePalette->Setup(OpenChoices(ProfilePoseCatalog::I()->List(), answer.poseid(), noPicture));
  IconPalette->Setup(OpenChoices(ProfileIconCatalog::I()->List(), answer.iconid(), &ProfileIconExt::ImagePath));
  StampPalette->Setup(OpenChoices(ProfileStampCatalog::I()->List(), answer.stampid(), &ProfileStampExt::ImageFilePath));
  auto frames = OpenChoices(ProfileFrameCatalog::I()->List(), answer.framid(), &ProfileFrameExt::ImageFilePath);
  frames.insert(frames.begin(), {0, ""});  // none
  FramePalette->Setup(std::move(frames));
  BackgroundPalette->Setup(
      OpenChoices(ProfileBackgroundCatalog::I()->List(), answer.backgroundid(), &ProfileBackgroundExt::ImageFilePath));

  // Counts what the player can use, including what is free for all, so the palettes must be set up
  // first. With 12 open stamps in a catalog of 40 the texts read "12" and "/40".
  OwnStampNumText->SetText(std::to_string(StampPalette->Count()));
  TotalStampNumText->SetText(fmt::format("/{}", ProfileStampCatalog::I()->List().size()));
  OwnIconNumText->SetText(std::to_string(IconPalette->Count()));
  TotalIconNumText->SetText(fmt::format("/{}", ProfileIconCatalog::I()->List().size()));
}

void GangProfileEditView::ChangeGang(int index) {
  // Comes first, since SetBackground and SetFrame below write to profileList[current]. With the
  // old index they would overwrite the poster of the gang that is being left.
  current = index;
  // Everything under ContentRect goes, so it may hold nothing but stickers. A template kept there
  // would be lost with them.
  for (SceneObject& sticker : ContentRect->Children()) Destroy(&sticker);
  const ::common::GangProfile& profile = profileList[index];
  const auto& pose = profile.poseinfo();
  // An unset number in the message reads as 0. A poster with scale 0 and pose 0 is therefore shown
  // with scale 1 and pose 1; otherwise the model would have no size. Poster later reads the pose
  // back from the model view, not from the message.
  ModelView->SetPose({.position = ProtocolEx::ToVector2(pose.position()),
                      .rotationY = pose.rotation(),
                      .scale = pose.scale() > 0 ? pose.scale() : 1,
                      .poseId = std::max(pose.poseid(), 1)});
  PosePalette->Mark(pose.poseid());
  SetBackground(profile.backgroundinfo().backgroundid());
  SetFrame(profile.frameinfo().frameid());
  // The message holds icons and stamps in two lists, so all icons are made before the stamps.
  // Within each list the order is kept.
  for (const auto& icon : profile.iconinfo()) AddStored(icon, icon.iconid(), /*isStamp=*/false);
  for (const auto& stamp : profile.stampinfo()) AddStored(stamp, stamp.stampid(), /*isStamp=*/true);
  // Not awaited: the background, frame and stickers are in place without waiting for the model.
  ModelView->Show(profile.gang()).Ignore();
}

// Serves both a press in the palette and a change of gang; in the latter case it writes back the
// id that the poster already had. An id without a row loads no catalog picture but is stored all
// the same, so saving doesn't alter it.
void GangProfileEditView::SetBackground(int id) {
  const auto* background = ProfileBackgroundCatalog::I()->FindById(id);
  BackgroundImage.Load(background ? ProfileBackgroundExt::ImageFilePath(*background) : "");
  BackgroundPalette->Mark(id);
  profileList[current].mutable_backgroundinfo()->set_backgroundid(id);
}

void GangProfileEditView::SetFrame(int id) {
  const auto* frame = ProfileFrameCatalog::I()->FindById(id);
  FrameImage.Load(frame ? ProfileFrameExt::ImageFilePath(*frame) : "");
  FramePalette->Mark(id);
  profileList[current].mutable_frameinfo()->set_frameid(id);
}

template <class Info>
void GangProfileEditView::AddStored(const Info& info, int id, bool isStamp) const {
  // Icon and stamp messages differ in the name of their id, so the caller passes it. Position,
  // rotation and scale have the same names in both, which is why one template serves them.
  const Ref<GangProfileStamp> sticker = AddSticker(id, isStamp);
  sticker->SetPosition(ProtocolEx::ToVector2(info.position()));
  sticker->SetRotation(info.rotation());
  // Stickers grow evenly, so x is enough; Poster writes the same number to x and y. SetScale
  // limits the value, so a stored 0 becomes 1.
  sticker->SetScale(info.scale().x());
}

Ref<GangProfileStamp> GangProfileEditView::AddSticker(int id, bool isStamp) const {
  const Ref<GangProfileStamp> sticker = Instantiate(*DefaultStamp->object, ContentRect)->Get<GangProfileStamp>();
  // The copy has to show even if the template is kept inactive.
  sticker->object->SetActive(true);
  if (isStamp) {
    sticker->SetupAsStamp(id);
  } else {
    sticker->SetupAsIcon(id);
  }
  return sticker;
}

void GangProfileEditView::AddSelected(int id, bool isStamp) const {
  // The others lose their frame before the new sticker gets one, so that only one is framed. This
  // is only the visible mark: the canvas takes hold of a sticker when a finger presses it.
  UnselectStamps();
  AddSticker(id, isStamp)->SetSelected(true);
  PutToolDown();
  for (const Ref<GangProfilePalette>& palette : {IconPalette, StampPalette})
    palette->Mark(0);  // all can be added again
  // Stays until a palette tab is selected.
  ShowPane(StampRemovePane);
}

// So that a drag beside the sticker doesn't change the gang. The sticker stays selected.
void GangProfileEditView::PutToolDown() const {
  EyeToggle->group->ToggleOn(*EyeToggle);
  EyeToggle->ToggleOn();
  // Set directly as well, so that the mode is right even if the toggle was already on and reports
  // no change.
  ModelController->mode = Mode::None;
}

void GangProfileEditView::UnselectStamps() const {
  for (const Ref<GangProfileStamp>& sticker : ContentRect->GetAllInChildren<GangProfileStamp>())
    sticker->SetSelected(false);
}

void GangProfileEditView::ShowPalette(int index) const {
  // The first tab holds the poses; the other four share one pane.
  ShowPane(index == 0 ? PosePane : StampStatusPane);
  const Ref<ScrollView> scroll = palettes->object->GetInChildren<ScrollView>();
  // Stopped before the position is set, or a list that is still gliding could move on from it.
  scroll->StopMovement();
  scroll->SetNormalizedPosition(1, 1);
}

void GangProfileEditView::ShowPane(const Ref<SceneObject>& pane) const {
  // Shows one pane and hides the other two, so the argument has to be one of these three.
  for (const Ref<SceneObject>& other : {PosePane, StampStatusPane, StampRemovePane}) other->SetActive(other == pane);
}

void GangProfileEditView::SetPaletteSize(bool isExpanded) {
  constexpr float Expanded = 1430;
  constexpr float HeaderHeight = 190;  // with the margins of a wide screen
  // The expanded palette has to fit below the header. In a parent 1920 high the room is 1730 and
  // the palette gets its full 1430; in one 1500 high it gets 1310.
  const float room = RectTransform::Of(*paletteArea->object->Parent()).Size().y - HeaderHeight;
  // Measured before the size changes, because collapsing restores it. It starts at 0, so an
  // expansion has to come before the first collapse.
  if (isExpanded) paletteHeight = paletteArea->Size().y;
  paletteArea->SetSize(1, isExpanded ? std::min(Expanded, room) : paletteHeight);
}

::common::GangProfile GangProfileEditView::Poster() const {
  ::common::GangProfile poster = profileList[current];
  // The copy above already has the gang, background and frame. The pose comes from the model view,
  // since drags change it there and not in profileList.
  const ModelPose& pose = ModelView->Pose();
  poster.mutable_poseinfo()->set_poseid(pose.poseId);
  *poster.mutable_poseinfo()->mutable_position() = ToHome(pose.position);
  poster.mutable_poseinfo()->set_rotation(pose.rotationY);
  poster.mutable_poseinfo()->set_scale(pose.scale);

  // The scene also holds the stickers that were loaded from this poster, so the stored ones must
  // go first. With 3 stored and 1 added, the result would otherwise have 7 instead of 4.
  poster.clear_iconinfo();
  poster.clear_stampinfo();
  const auto place = [](const GangProfileStamp& sticker, auto& info) {
    *info.mutable_position() = ToHome(sticker.Position());
    info.set_rotation(sticker.Rotation());
    *info.mutable_scale() = ToHome(Vec2(sticker.Scale()));
  };
  // Stickers are written in the order of the scene, and ChangeGang makes them again in that order,
  // so the overlap within each kind survives.
  for (const Ref<GangProfileStamp>& sticker : ContentRect->GetAllInChildren<GangProfileStamp>()) {
    if (sticker->IsStamp()) {
      auto& info = *poster.add_stampinfo();
      info.set_stampid(sticker->Id());
      place(*sticker, info);
    } else {
      auto& info = *poster.add_iconinfo();
      info.set_iconid(sticker->Id());
      place(*sticker, info);
    }
  }
  return poster;
}

LoadSet GangProfileEditPresenter::RequiredMasterData() const {
  // The view looks up rows directly, without waiting, so these have to be loaded before it is
  // filled.
  return {GangDataCatalog::I(),     GangPartsDataCatalog::I(),    Texts(TextType::TextGang),
          ProfileIconCatalog::I(),  ProfileStampCatalog::I(),     ProfilePoseCatalog::I(),
          ProfileFrameCatalog::I(), ProfileBackgroundCatalog::I()};
}

void GangProfileEditPresenter::Setup() {
  view->Listen();
  view->CloseButton->onClick.Add(this, &GangProfileEditPresenter::OnPressBackKey);
}

Task<> GangProfileEditPresenter::Prepare() {
  const auto answer = co_await HomeRequest::I()->Send<::Home::GetGangProfile>(HomeRequestOption::Cancellation(), {});
  // An empty answer counts as a failure, because the view shows the poster at index 0 as soon as
  // it opens. Throwing here keeps it from opening.
  if (answer.Failed() || answer.Body().gangprofile().empty()) throw OpenViewCancelledException();
  view->Setup(answer.Body());
}

// The close button comes here too, so both ways out save.
void GangProfileEditPresenter::OnPressBackKey() { WhileBusy(*view, SaveGangProfile()); }

// It closes even if the server refuses the poster, which the player has been told.
Task<> GangProfileEditPresenter::SaveGangProfile() {
  // Taken before the wait below, so the request holds the poster as it was when the player closed
  // the editor.
  const ::common::GangProfile poster = view->Poster();
  ::Home::SetGangProfile::Req request;
  request.set_gangid(poster.gang().id());
  *request.mutable_poseinfo() = poster.poseinfo();
  *request.mutable_backgroundinfo() = poster.backgroundinfo();
  *request.mutable_frameinfo() = poster.frameinfo();
  *request.mutable_iconinfo() = poster.iconinfo();
  *request.mutable_stampinfo() = poster.stampinfo();
  // Awaited so that the screen doesn't close before the request has ended.
  co_await HomeRequest::I()->Send<::Home::SetGangProfile>(HomeRequestOption::Cancellation(), std::move(request));
  CloseWith();
}

}  // namespace Qel
