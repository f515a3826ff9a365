/*
 * Renders a white square through volume profiles written as JSON and checks single pixels of the
 * result. PictureWith() swaps the whole profile and renders, so effects don't pile up from call to
 * call, while NextPicture() renders again with what is set. Changes to the camera and the square
 * do last, so the order of steps within a test matters.
 */
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/volume/ColorEffects.h"
#include "engine/volume/Volume.h"
#include "tests/support/PictureTest.h"

namespace Qel {
namespace {

constexpr int Side = 256, Middle = Side / 2;
constexpr int Edge = Middle + 32;  // the first pixel to the right of the square

// A white square, 64 pixels across and 5 metres away, on black.
class PostProcessingTest : public PictureTest {
 protected:
  PostProcessingTest() : PictureTest({Side, Side}) {
    camera->orthographic = true;
    // Half the view's height, so 4 metres fill 256 pixels, 64 to the metre, and the square, one
    // metre wide, reaches 32 from the middle.
    camera->orthographicSize = 2;
    camera->farClip = 20;
    camera->antiAliasing = AntiAliasing::None;
    camera->postProcessing = true;
  }

  Image PictureWith(std::string_view profile) {
    FieldReader reader("test", [](std::string_view) { return nullptr; });
    volume->sharedProfile = VolumeProfile::FromJson(Json::Parse(profile), reader);
    return NextPicture();
  }
  static int DrawCalls() { return Gpu::I()->Commands().FrameStatistics().drawCalls; }

  const Ref<Camera> camera = SceneObject::Create("Camera")->Add<Camera>();
  const Ref<Volume> volume = SceneObject::Create("Volume")->Add<Volume>();
  const Ref<SceneObject> square = Instantiate(ParseTemplate(R"({"position": [0, 0, 5], "components":
      {"MeshRenderer": {"mesh": "@Meshes/Quad.mesh", "materials": ["@Materials/Unlit.mat"]}}})"));
};

TEST_F(PostProcessingTest, WhatChangesNothingIsNotDrawn) {
  // The one draw is the square itself. MotionBlur has an intensity, but the camera stands still.
  PictureWith(R"({"Bloom": {"threshold": 0.5}, "Vignette": {"active": false, "intensity": 1}, "ColorAdjustments": {},
      "WhiteBalance": {}, "ChannelMixer": {}, "DepthOfField": {}, "MotionBlur": {"intensity": 1}, "BlurVolume": {}})");
  EXPECT_EQ(DrawCalls(), 1);
  camera->postProcessing = false;
  PictureWith(R"({"Bloom": {"intensity": 1}, "BlurVolume": {"blurSize": 4}})");
  EXPECT_EQ(DrawCalls(), 1);
}

TEST_F(PostProcessingTest, TheColourChain) {
  camera->background = Color::Hex(0xc08040);
  // Worked from the background c0 80 40: a hue turned by 120 hands red to green, green to blue and
  // blue to red, which is 40c080. The falling master curve makes 3f 7f bf, and green is then
  // forced to 0. An exposure of -1 halves linear light, so c0 becomes 8c and not 60.
  const std::pair<std::string_view, uint32_t> cases[] = {
      {R"({"ColorAdjustments": {"postExposure": -1}})", 0x8c5c2c},
      {R"({"ColorAdjustments": {"saturation": -100}})", 0x8f8f8f},
      {R"({"ColorAdjustments": {"hueShift": 120}})", 0x40c080},
      {R"({"ColorAdjustments": {"contrast": -100}})", 0x757575},
      {R"({"ColorAdjustments": {"colorFilter": "#ff00ff"}})", 0xc00040},
      {R"({"ChannelMixer": {"redOutRedIn": 0, "redOutBlueIn": 100}})", 0x408040},
      {R"({"WhiteBalance": {"temperature": -100}})", 0xa18358},
      {R"({"LiftGammaGain": {"gain": [0.5, 1, 1, 0], "gamma": [1, 0.5, 1, 0], "lift": [1, 1, 2, 0]}})", 0x6040ff},
      {R"({"ShadowsMidtonesHighlights": {"midtones": [1, 1, 1, -0.5]}})", 0x604020},
      {R"({"SplitToning": {"highlights": "#80ff80", "balance": 100}})", 0xc0c040},
      {R"({"ColorCurves": {"master": [[0, 1], [1, 0]], "green": 0}})", 0x3f00bf},
  };
  for (const auto& [profile, expected] : cases)
    EXPECT_THAT(PictureWith(profile).At(9, 9), LooksLike(expected)) << profile;

  // A table that swaps red and blue.
  Image table = Image::Filled({4, 2}, {});
  // The table is two slices of 2 by 2 side by side: x within a slice stands for red, the slice for
  // blue, y for green. Writing the slice to red and x to blue swaps them; pixel 1, the place of
  // pure red, holds pure blue.
  for (int i = 0; i < 8; ++i) table.pixels[i] = Color32::From({float(i / 2 % 2), float(i / 4), float(i % 2)});
  volume->sharedProfile = nullptr;
  volume->Profile()->GetOrAdd<ColorLookup>()->texture.Override(MakeAsset<Texture>(table));
  volume->Profile()->Get<ColorLookup>()->contribution.Override(1);
  EXPECT_THAT(NextPicture().At(9, 9), LooksLike(0x4080c0));
}

TEST_F(PostProcessingTest, OnlyWhatIsAboveTheThresholdGlows) {
  const Image glowing = PictureWith(R"({"Bloom": {"intensity": 1, "threshold": 0.5, "tint": "#ff0000"}})");
  EXPECT_GT(glowing.At(Edge + 4, Middle).r, glowing.At(Edge + 24, Middle).r + 20);
  EXPECT_GT(glowing.At(Edge + 24, Middle).r, 20);
  EXPECT_LT(glowing.At(Edge + 4, Middle).g, 4);
  // Both are the fifth pixel outside: 164 where the square ends at 159, and 91 where it starts at
  // 96.
  EXPECT_NEAR(glowing.At(Edge + 4, Middle).r, glowing.At(Middle, Side - Edge - 5).r, 2) << "the glow is lopsided";
  EXPECT_THAT(PictureWith(R"({"Bloom": {"intensity": 1, "threshold": 1.5}})").At(Edge + 4, Middle), LooksLike(0));
}

TEST_F(PostProcessingTest, TheLensAndTheFilm) {
  EXPECT_THAT(PictureWith(R"({"LensDistortion": {"intensity": 1}})").At(Edge + 8, Middle), LooksLike(0xffffff));
  // Away from the middle, where the fringe is stronger; it also bares the middle for the vignette
  // below.
  square->SetPosition({1.4f, 1.4f, 5});
  const Image fringed = PictureWith(R"({"ChromaticAberration": {"intensity": 1}})");
  EXPECT_TRUE(std::ranges::any_of(fringed.pixels, [](Color32 pixel) { return pixel.b > pixel.r + 200; }));

  camera->background = Color::Hex(0x808080);
  const Image darkened = PictureWith(R"({"Vignette": {"intensity": 0.7, "color": "#ff0000"}})");
  EXPECT_THAT(darkened.At(Middle, Middle), LooksLike(0x808080));
  // The red tint multiplies: 80 stays in red, the other channels fall to 0.
  EXPECT_THAT(darkened.At(0, 0), LooksLike(0x800000));
  EXPECT_NE(PictureWith(R"({"FilmGrain": {"intensity": 1}})").pixels, NextPicture().pixels);
}

TEST_F(PostProcessingTest, DepthOfFieldSparesWhatIsInFocus) {
  // The square's last column, which blur would mix with the black beside it.
  const auto isSharp = [this](std::string_view profile) { return PictureWith(profile).At(Edge - 1, Middle).r > 250; };
  EXPECT_TRUE(isSharp(R"({"DepthOfField": {"mode": "Gaussian", "start": 6, "end": 8}})"));
  EXPECT_FALSE(isSharp(R"({"DepthOfField": {"mode": "Gaussian", "start": 2, "end": 2}})"));
  EXPECT_TRUE(isSharp(R"({"DepthOfField": {"mode": "Bokeh", "focusDistance": 5, "focalLength": 200}})"));
  EXPECT_FALSE(isSharp(R"({"DepthOfField": {"mode": "Bokeh", "focusDistance": 18, "focalLength": 200}})"));
}

TEST_F(PostProcessingTest, MotionBlurSmearsAlongTheCamerasWay) {
  // 0.25 metres are 16 pixels. The frame rendered here gives the next one a place to have moved
  // from, and the move back smears the square sideways. A third frame, with the camera at rest, is
  // sharp again.
  camera->object->SetPosition({0.25f, 0, 0});
  PictureWith(R"({"MotionBlur": {"intensity": 1, "clamp": 0.2}})");
  camera->object->SetPosition({});
  const Image moving = NextPicture();
  EXPECT_GT(moving.At(Edge + 2, Middle).r, 50);
  EXPECT_THAT(moving.At(Middle, Edge + 2), LooksLike(0));
  EXPECT_THAT(NextPicture().At(Edge + 2, Middle), LooksLike(0));
}

TEST_F(PostProcessingTest, ACameraAboveBlursThePictureOfThoseBelow) {
  camera->postProcessing = false;
  const Ref<Camera> above = SceneObject::Create("Above")->Add<Camera>();
  above->order = 1;
  above->clear = CameraClear::Depth;
  // Sees no objects and clears only depth, so what it blurs is the picture of the camera below.
  above->cullingMask = {};
  above->postProcessing = true;
  const Image blurred = PictureWith(R"({"BlurVolume": {"downsample": 2, "blurSize": 6, "blurIteration": 2}})");
  EXPECT_NEAR(blurred.At(Edge, Middle).r, 120, 15);
  // Strictly falling from pixel to pixel, so the halved picture mustn't show as steps.
  for (int x = Edge - 12; x < Edge + 12; ++x) EXPECT_GT(blurred.At(x, Middle).r, blurred.At(x + 1, Middle).r) << x;
  EXPECT_NEAR(blurred.At(Middle, Edge + 6).r, blurred.At(Edge + 6, Middle).r, 3);
}

}  // namespace
}  // namespace Qel
