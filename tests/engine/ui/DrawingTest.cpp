/*
 * Draws small interfaces into pictures of 100 by 100 pixels and compares single pixels with the
 * colours they must have. Show builds the canvas from JSON, NextPicture yields what it looks like,
 * and between two pictures a test changes components through Find. Coordinates count from the
 * bottom left, one canvas unit to a pixel. Two tests read numbers instead: the bytes sent to the
 * graphics device and the places of a text's carets.
 */
#include "engine/gpu/CountingDevice.h"
#include "engine/render/Camera.h"
#include "engine/ui/canvas/Atlas.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/Shape.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "tests/engine/ui/InterfaceTest.h"
#include "tests/support/PictureTest.h"

namespace Qel {
namespace {

constexpr uint32_t Black = 0x000000, Red = 0xFF0000, Green = 0x00FF00, Blue = 0x0000FF, White = 0xFFFFFF;

// LowerHalf.svg is transparent above and green below, because y counts down in an SVG. Stretched
// over the canvas, its green covers y 0 to 49 of a picture.
class DrawingTest : public InterfaceTest<PictureTest> {
 protected:
  DrawingTest() : InterfaceTest({100, 100}) {
    AddAsset("LowerHalf.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 10 10">
                                   <rect y="5" width="10" height="5" fill="#0f0"/></svg>)");
  }
};

// The shape covers 20 to 80 on both axes. Its first radius rounds the upper left corner around
// (50, 50), and (22, 77) lies about 39 from there, beyond the 30. The outline runs inwards, green
// from x 20 to 24. The shadow covers x 30 to 90 and y 10 to 70, so (85, 15) shows it alone.
TEST_F(DrawingTest, AShapeHasCornersAnOutlineAndAShadow) {
  Show(R"({"components": {"SpriteImage": {"color": "#ffffff"}}},
          {"components": {"RectTransform": {"margin": 20}, "Shape": {"color": "#ff0000", "radius": [30, 0, 0, 0],
            "outline": {"width": 5, "color": "#00ff00"}, "shadow": {"offset": [10, -10], "color": "#0000ff"}}}})");
  const Image picture = NextPicture();
  EXPECT_THAT(picture.At(22, 77), LooksLike(White));
  EXPECT_THAT(picture.At(19, 40), LooksLike(White));
  EXPECT_THAT(picture.At(20, 40), LooksLike(Green));
  EXPECT_THAT(picture.At(25, 40), LooksLike(Red));
  EXPECT_THAT(picture.At(85, 15), LooksLike(Blue));
}

TEST_F(DrawingTest, BarsAndFansShowTheirShare) {
  Show(R"({"name": "Gauge", "components": {"Shape": {"fillAmount": 0.3}}})");
  EXPECT_THAT(NextPicture().At(29, 50), LooksLike(White));
  EXPECT_THAT(NextPicture().At(30, 50), LooksLike(Black));
  // A clockwise fan starts at the top, so three quarters leave out the upper left one: at x 20, y
  // 45 is filled and y 55 is not.
  Find<Shape>("Gauge")->SetFill(FillableGraphic::Fill::Clockwise);
  Find<Shape>("Gauge")->SetFillAmount(0.75f);
  EXPECT_THAT(NextPicture().At(20, 45), LooksLike(White));
  EXPECT_THAT(NextPicture().At(20, 55), LooksLike(Black));
  // An amount that is no number fills nothing. (60, 90) lies just past the start of the fan, where
  // even a small share would show.
  Find<Shape>("Gauge")->SetFillAmount(NAN);
  EXPECT_THAT(NextPicture().At(60, 90), LooksLike(Black));
}

// Red follows the half transparent white in the file, so it shows only if drawing continues past
// that element.
TEST_F(DrawingTest, ADrawingGoesOnAfterAnElementWithAnOpacity) {
  AddAsset("Veiled.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="8" height="8">
    <path d="M0 0h8v8h-8z" fill="#fff" opacity="0.5"/><path d="M0 0h8v4h-8z" fill="#f00"/></svg>)");
  Show(R"({"components": {"SpriteImage": {"sprite": "@Veiled.svg"}}})");
  EXPECT_THAT(NextPicture().At(50, 75), LooksLike(Red));
}

// The fourth border is the lower one. Its 7 units keep their size, so the green stays 5 pixels
// high; a picture stretched as a whole would be green up to 50.
TEST_F(DrawingTest, SlicesKeepTheirBorder) {
  AddAsset("Sliced.sprite", R"({"picture": "@LowerHalf.svg", "border": [0, 0, 0, 7]})");
  Show(R"({"components": {"SpriteImage": {"sprite": "@Sliced.sprite"}}})");
  EXPECT_THAT(NextPicture().At(50, 3), LooksLike(Green));
  EXPECT_THAT(NextPicture().At(50, 20), LooksLike(Black));
}

// The inner mask is 200 wide around x 25 and reaches from -75 to 125, but the outer rectangle ends
// at 50. So the rectangle blackens (75, 25), and the sprite's transparent half blackens (25, 75).
TEST_F(DrawingTest, MasksCutByAlphaAndByRectangleAndFollowChanges) {
  Show(R"({"name": "Outer", "components": {"RectTransform": {"anchor": [0, 0, 0.5, 1]}, "Mask": {}}, "children": [
    {"components": {"RectTransform": {"size": [200, 100]}, "SpriteImage": {"sprite": "@LowerHalf.svg"},
                    "Mask": {"by": "Alpha", "showGraphic": false}},
     "children": [{"components": {"Shape": {"color": "#ff0000"}}}]}]})");
  const Image picture = NextPicture();
  EXPECT_THAT(picture.At(25, 25), LooksLike(Red));
  EXPECT_THAT(picture.At(25, 75), LooksLike(Black));
  EXPECT_THAT(picture.At(75, 25), LooksLike(Black));

  // The changed anchors must let (75, 25) through, and the group's alpha halves the red from 0xFF
  // to 0x80.
  Find<RectTransform>("Outer")->SetAnchors({});
  Find("Outer")->Add<CanvasGroup>()->SetAlpha(0.5f);
  EXPECT_THAT(NextPicture().At(75, 25), LooksLike(0x800000));
}

TEST_F(DrawingTest, AMaskByAlphaCutsElementsWithTheirOwnMaterialWhichBlendAsBefore) {
  AddAsset("Add.mat", R"({"shader": "@Shaders/Interface.shader", "blend": "Additive"})");
  Show(R"({"components": {"Shape": {"color": "#0000ff"}}},
          {"name": "Mask", "components": {"SpriteImage": {"sprite": "@LowerHalf.svg"}, "Mask": {"by": "Alpha", "showGraphic": false}},
           "children": [{"components": {"RectTransform": {"size": [200, 100]}, "Shape": {"color": "#ff0000", "material": "@Add.mat"}}}]})");
  // Additive red over blue gives 0xFF00FF. If the mask replaced the blend mode, this would be
  // plain red.
  EXPECT_THAT(NextPicture().At(50, 25), LooksLike(0xFF00FF));
  EXPECT_THAT(NextPicture().At(50, 75), LooksLike(Blue));
  // Without a sprite the graphic is a full rectangle, so the mask no longer cuts the upper half.
  Find<SpriteImage>("Mask")->SetSprite(nullptr);
  EXPECT_THAT(NextPicture().At(50, 75), LooksLike(0xFF00FF));
}

TEST_F(DrawingTest, ThePictureFollowsOrderTexturesAndCameras) {
  Show(
      R"({"name": "Under", "components": {"Shape": {"color": "#ff0000"}}}, {"name": "Over", "components": {"RawImage": {}}})");
  EXPECT_THAT(NextPicture().At(50, 50), LooksLike(White));
  Find<RawImage>("Over")->SetTexture(MakeAsset<Texture>(Image::Filled({1, 1}, {0, 0, 255})));
  EXPECT_THAT(NextPicture().At(50, 50), LooksLike(Blue));
  Find("Under")->SetAsLastSibling();
  EXPECT_THAT(NextPicture().At(50, 50), LooksLike(Red));
  // Its own canvas lifts Over above Under, although it is now the earlier sibling.
  Find("Over")->Add<Canvas>()->SetSortOrder(1);
  EXPECT_THAT(NextPicture().At(50, 50), LooksLike(Blue));
  Destroy(Find("Over"));
  EXPECT_THAT(NextPicture().At(50, 50), LooksLike(Red));

  const Ref<Camera> camera = SceneObject::Create("Camera")->Add<Camera>();
  camera->clear = CameraClear::Color;
  canvas->Get<Canvas>()->SetMode(Canvas::Mode::Camera, camera);
  EXPECT_THAT(NextPicture().At(95, 95), LooksLike(Red));
  // In camera mode the canvas filled the view. In world mode it is an object at a distance, so the
  // camera at z -300 sees black around it.
  canvas->Get<Canvas>()->SetMode(Canvas::Mode::World);
  camera->object->SetPosition({0, 0, -300});
  EXPECT_THAT(NextPicture().At(50, 50), LooksLike(Red));
  EXPECT_THAT(NextPicture().At(95, 95), LooksLike(Black));
}

TEST_F(DrawingTest, ThePictureFollowsFieldsThatAClipAnimates) {
  Show(R"({"components": {"RectTransform": {"size": [10, 10]}, "Shape": {}, "CanvasGroup": {},
    "Animator": {"controller": {"layers": [{"states": [{"name": "grow", "clip": {"length": 0.1, "tracks": {".": {
      "RectTransform.size": [[0, [10, 10]], [0.1, [80, 80]]],
      "Shape.color.g": [[0, 1], [0.1, 0]],
      "CanvasGroup.alpha": [[0, 1], [0.1, 0.5]]}}}}]}]}}}})");
  // 0.2 seconds outlast the clip of 0.1, so its last values hold: 80 wide, the shape covers 10 to
  // 90; white without green is 0xFF00FF, and alpha 0.5 makes that 0x800080.
  RunFor(0.2);
  EXPECT_THAT(NextPicture().At(15, 15), LooksLike(0x800080));
}

TEST_F(DrawingTest, TextsSurviveAFullAtlas) {
  // Greedy stands 900 above the middle, outside the picture, so its glyphs can fill the atlas
  // without showing.
  Show(
      R"({"components": {"Text": {"text": "<color=red>■</color>", "size": 60, "outline": {"width": 8, "color": "#00ff00"}}}},
          {"name": "Greedy", "components": {"RectTransform": {"position": [0, 900]}, "Text": {"size": 250, "wrap": false}}})");
  const Image before = NextPicture();
  EXPECT_THAT(before.At(50, 50), LooksLike(Red));
  EXPECT_THAT(before.At(50, 78), LooksLike(Green));

  // Read before the text changes, to prove that the many large glyphs really bring on a new
  // generation. Without that, equal pictures would say nothing about a full atlas.
  const int generation = Atlas::I()->Generation();
  Find<Text>("Greedy")->SetText(
      "春夏秋冬東西南北朝昼夜晩山川海空犬猫鳥魚金銀銅鉄一二三四五六七八九十百千万円年月日火水木土"
      "右左上下大小中高安新古多少早明白黒赤青父母友人男女子目耳口手足力立休見聞読書話食飲行来出入会社店駅車道町村");
  EXPECT_TRUE(NextPicture().pixels == before.pixels);
  EXPECT_GT(Atlas::I()->Generation(), generation);
}

TEST_F(DrawingTest, BadInputStillMakesAPicture) {
  AddAsset("Broken.ttf", "no font");
  AddAsset("Broken.svg", "<svg");
  Show(R"({"components": {"SpriteImage": {"sprite": "@Broken.svg"}}},
          {"components": {"RectTransform": {"size": [-5, 0]}, "Shape": {"radius": 9, "pattern": {"spacing": 0}}}},
          {"name": "Words", "components": {"Text": {"font": "@Broken.ttf", "color": "#0000ff", "size": 60}}})");
  // The two broken files account for both errors; the negative size and the spacing of 0 must add
  // none.
  EXPECT_EQ(TakeErrors().size(), 2u);
  // The line breaks put the square on the middle one of three lines, at (50, 50). The last line
  // holds a byte that never occurs in UTF-8.
  Find<Text>("Words")->SetText("\n■\n\xFF");
  EXPECT_THAT(NextPicture().At(50, 50), LooksLike(Blue));
  EXPECT_THAT(LogText(), testing::HasSubstr("no UTF-8"));
}

TEST_F(SquareScreenTest, AStillInterfaceUploadsNothingAndAChangeOnlyItsBatch) {
  auto owned = std::make_unique<CountingDevice>();
  // The reference outlives the move because only the ownership changes hands, not the object's
  // address. It holds as long as the Gpu keeps this device.
  CountingDevice& device = *owned;
  Gpu::I()->SetDevice(std::move(owned));
  Show(R"({"name": "Cell", "components": {"RectTransform": {"size": [40, 40]}, "Shape": {"radius": 9, "outline": {}}},
           "children": [{"name": "Number", "components": {"Text": {"text": "12"}}}]})");
  for (int i = 0; i < 500; ++i) Instantiate(*Find("Cell"), canvas);
  // Both counters restart with each call, so the draw calls checked below belong to the second,
  // still frame.
  const auto uploadOfAFrame = [&] {
    device.uploadedBytes = device.drawCalls = 0;
    RunFrames();
    return device.uploadedBytes;
  };
  const size_t everything = uploadOfAFrame();
  EXPECT_EQ(uploadOfAFrame(), 0u);
  // 501 cells, each with a shape and a text, can only stay below 15 calls by sharing batches.
  EXPECT_LT(device.drawCalls, 15u);
  Find<Text>("Number")->SetText("212");
  EXPECT_THAT(uploadOfAFrame(), testing::AllOf(testing::Gt(0u), testing::Lt(everything / 5)));
}

TEST_F(DrawingTest, ATextThatIsTooLongEndsWhereItsRoomDoes) {
  Show(R"({"name": "Title", "components": {
    "RectTransform": {"size": [200, 50]}, "Text": {"size": 40, "minSize": 30, "ellipsis": true, "wrap": false}}})");
  const Ref<Text> title = Find<Text>("Title");
  // At the smallest size of 30, twelve characters would need 360, and only six places of 30 fit
  // into 200: 180. Three characters at the full 40 take 120 and need no shrinking.
  for (const auto& [text, width] : {std::pair("あいうえおかきくけこさし", 180.0f), {"あいう", 120.0f}}) {
    title->SetText(text);
    const std::vector<Rect> carets = title->CaretPlaces();
    EXPECT_EQ(carets.back().x - carets.front().x, width);
  }
}

}  // namespace
}  // namespace Qel
