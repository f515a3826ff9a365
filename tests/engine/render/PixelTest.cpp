/*
 * Renders small scenes and compares single pixels of the finished picture with colours worked out
 * by hand. The fixture supplies an orthographic camera and a square mesh; tests place squares with
 * AddSquare(), hook their own drawing into the frame with AddPass(), then take a picture with
 * NextPicture() and read it in metres through At(). A pass runs while a frame is drawn, not when
 * it is added, so what it captures must still be alive then. Tests that provoke failures also
 * collect the logged errors and check their number and order.
 */
#include "engine/assets/BuiltinAssets.h"
#include "engine/base/EnumName.h"
#include "engine/display/Display.h"
#include "engine/render/CameraFrame.h"
#include "engine/render/Lighting.h"
#include "engine/render/MeshRenderer.h"
#include "engine/storage/Folders.h"
#include "tests/support/PictureTest.h"

namespace Qel {
namespace {

constexpr uint32_t Red = 0xff0000, Green = 0x00ff00, Blue = 0x0000ff, Black = 0x000000, Pink = 0xff00ff;

// One metre across, facing a camera that looks forward.
constexpr std::string_view Square = "v -.5 -.5 0 0 0\nv -.5 .5 0 0 1\nv .5 .5 0 1 1\nv .5 -.5 0 1 0\nf";

// Red, ff0000, comes out as cyan, 00ffff, so a second pass over the same pixel would show as red
// again.
constexpr std::string_view Invert = R"(
#property sampler2D _MainTex
#pass Invert
#include "Shaders/Include/Fullscreen.glsl"
#fragment
void main() { fragColor = vec4(1.0 - texture(_MainTex, vUv).rgb, 1.0); })";

// Keeps one pass and enqueues it whenever a frame asks, so the pass is run anew for later frames
// and must bear repetition.
struct Feature : RendererFeature {
  void AddRenderPasses(CameraFrame& frame) override { frame.Enqueue(event, pass); }

  RenderEvent event = RenderEvent::AfterTransparents;
  RenderPass pass;
};

// The screen is 64 pixels across, and shows 4 metres.
class PixelTest : public PictureTest {
 protected:
  static Ref<Camera> AddCamera() {
    const Ref<Camera> added = SceneObject::Create("Camera")->Add<Camera>();
    added->orthographic = true;
    // Half the height of the view: 2 metres up and 2 down make the 4 metres on 64 pixels.
    added->orthographicSize = 2;
    added->farClip = 20;
    return added;
  }

  static AssetRef<Material> Painted(const Color& color, std::string_view shader = "Unlit") {
    const AssetRef<Material> material = Material::OfShader(shader);
    material->Set("_Color", color);
    return material;
  }

  Ref<MeshRenderer> AddSquare(const Vec3& position, AssetRef<Material> material) {
    const Ref<MeshRenderer> renderer = SceneObject::Create("Square")->Add<MeshRenderer>();
    renderer->object->SetPosition(position);
    renderer->mesh = square;
    renderer->materials = {std::move(material)};
    return renderer;
  }
  Ref<MeshRenderer> AddSquare(const Vec3& position, uint32_t rgb) {
    return AddSquare(position, Painted(Color::Hex(rgb)));
  }

  static void AddPass(RenderEvent event, RenderPass pass) {
    const Ref<Feature> feature = SceneObject::Create("Feature")->Add<Feature>();
    feature->event = event;
    feature->pass = std::move(pass);
  }

  static Color32 At(const Image& picture, float x, float y) {
    // Pixel 32 is the middle and a metre is 16 pixels, so x = 1.63 falls on pixel 58. This holds
    // for the orthographic camera; in perspective only the centre can be looked up this way. Both
    // coordinates must stay within -2 and 2, the upper end excluded.
    return picture.At(static_cast<int>(32 + x * 16), static_cast<int>(32 + y * 16));
  }

  const AssetRef<Mesh> square = MakeAsset<Mesh>(MeshData::Parse(Square));
  const Ref<Camera> camera = AddCamera();
};

TEST_F(PixelTest, NearHidesFarWhicheverWayTheCameraDraws) {
  // The nearer square is added first, so plain painting in that order would cover it. Its three
  // different middle values reveal a colour conversion that goes wrong, which pure red or green
  // could hide.
  AddSquare({1, 1, 4}, 0xc08040);
  AddSquare({1.25f, 1, 5}, Green)->object->SetLocalScale({-1, 1, 1});  // a mirror image still faces the camera
  // Turned by 180 degrees it shows its back, which is not drawn, so the blue background remains
  // there.
  AddSquare({-1, -1, 5}, Red)->object->SetRotation(FromEuler({0, 180, 0}));
  camera->background = Color::Hex(Blue);
  for (const AntiAliasing way : {AntiAliasing::None, AntiAliasing::Fast, AntiAliasing::Multisample}) {
    for (const bool fancy : {false, true}) {
      SCOPED_TRACE(fmt::format("{} {}", NameOf(way), fancy));
      camera->antiAliasing = way;
      camera->hdr = fancy;
      camera->renderScale = fancy ? 1.5f : 1;
      const Image picture = NextPicture();
      EXPECT_THAT(At(picture, 1, 1), LooksLike(0xc08040));
      // The near square ends at x = 1.5 and the green one at 1.75, so here just the green one is
      // seen.
      EXPECT_THAT(At(picture, 1.63f, 1), LooksLike(Green));
      EXPECT_THAT(At(picture, -1, -1), LooksLike(Blue));
    }
  }
}

TEST_F(PixelTest, AntiAliasingSoftensASlantedEdge) {
  AddSquare({0, 0, 5}, 0xffffff)->object->SetRotation(FromEuler({0, 0, 20}));
  const auto greysWith = [this](AntiAliasing way) {
    camera->antiAliasing = way;
    // Counts the greys: on a white square over black, pixels strictly between 30 and 225 can come
    // only from a softened edge.
    return std::ranges::count_if(NextPicture().pixels, [](Color32 pixel) { return pixel.r > 30 && pixel.r < 225; });
  };
  EXPECT_EQ(greysWith(AntiAliasing::None), 0);
  EXPECT_GT(greysWith(AntiAliasing::Fast), 20);
  EXPECT_GT(greysWith(AntiAliasing::Multisample), 20);
}

TEST_F(PixelTest, TransparentThingsBlendFromFarToNearUnlessTheirOrderSaysOtherwise) {
  const auto glass = [](uint32_t rgb) {
    const AssetRef<Material> material = Painted(Color::Hex(rgb, 0.5f));
    material->queue = RenderQueue::Transparent;
    material->blend = Blend::Alpha;
    // Without this, the near pane would fill the depth buffer and reject the far one when that is
    // drawn after it.
    material->depthWrite = false;
    return material;
  };
  AddSquare({0, 0, 3}, glass(Red));
  const Ref<MeshRenderer> far = AddSquare({0, 0, 6}, glass(Green));
  // Green over black gives 008000, then half of red over that gives 804000. With the order turned
  // round, red gives 800000 first and green over it 408000.
  EXPECT_THAT(At(NextPicture(), 0, 0), LooksLike(0x804000));
  far->sortingOrder = 1;
  EXPECT_THAT(At(NextPicture(), 0, 0), LooksLike(0x408000));
}

TEST_F(PixelTest, PostProcessingOfAStackedCameraWorksOnAllBelowAndNothingAbove) {
  AddAsset("Shaders/Invert.shader", Invert);
  AddPass(RenderEvent::PostProcessing, [](CameraFrame& frame) { frame.Filter(*Material::OfShader("Invert")); });
  const auto addLayer = [this](int layer, float x) {
    const Ref<Camera> above = AddCamera();
    above->order = layer;
    // Clears depth alone, so the colours of the cameras below survive, while their depth cannot
    // hide this layer's square at 9 metres.
    above->clear = CameraClear::Depth;
    above->cullingMask = LayerMask::Of(layer);
    AddSquare({x, 0, 9}, Red)->object->SetLayer(layer);
    return above;
  };
  // Without this mask the base camera would draw the squares of the other layers as well.
  camera->cullingMask = LayerMask::Of(0);
  AddSquare({-1.25f, 0, 5}, Red);
  addLayer(2, 1.25f);
  // Order 1 carries the filter, so it inverts the base camera's square and its own, both to cyan.
  // Order 2 is drawn later and stays red. It was added first, so the order must decide and not the
  // time of creation.
  addLayer(1, 0)->postProcessing = true;

  const Image picture = NextPicture();
  EXPECT_THAT(At(picture, -1.25f, 0), LooksLike(0x00ffff));
  EXPECT_THAT(At(picture, 0, 0), LooksLike(0x00ffff));
  EXPECT_THAT(At(picture, 1.25f, 0), LooksLike(Red));
}

TEST_F(PixelTest, ATargetIsDrawnBeforeTheScreenThatShowsIt) {
  const Ref<Camera> inner = AddCamera();
  // A later order than the screen's camera, which must not matter: the target has to be filled
  // before the square reads it.
  inner->order = 5;
  inner->target = MakeAsset<RenderTexture>(TextureDescription{{16, 16}});
  inner->background = Color::Hex(Green);
  // An empty mask leaves just the green clearing, and keeps this camera from drawing the square
  // that reads its own target.
  inner->cullingMask = {};
  AddSquare({0, 0, 5}, 0xffffff)->properties.Set("_MainTex", inner->target);
  EXPECT_THAT(At(NextPicture(), 0, 0), LooksLike(Green));
}

TEST_F(PixelTest, LightAddsUpInLinearValuesAndACasterOutOfViewThrowsItsShadow) {
  const Ref<Environment> air = SceneObject::Create("Air")->Add<Environment>();
  air->ambientSky = air->ambientGround = Color::Hex(0x808080);
  const Ref<Light> sun = SceneObject::Create("Sun")->Add<Light>();
  sun->color = Color::Hex(0x808080);
  sun->object->SetRotation(FromEuler({0, 45, 0}));
  AddSquare({0, 0, 8}, Painted({}, "Toon"))->object->SetLocalScale(Vec3(4));
  // The sun shines at 45 degrees between x and z. From z = 2 to the wall at z = 8 the shadow moves
  // 6 metres along x, from -6 to 0, and lands at (0, 1), while the caster itself stays outside the
  // view of -2 to 2.
  const Ref<MeshRenderer> caster = AddSquare({-6, 1, 2}, Painted({}, "Toon"));

  const Image picture = NextPicture();
  EXPECT_FALSE(caster->IsVisible());
  // 0x80 is about 0.216 in linear light; twice that is 0.43, which encodes to 0xb0. Adding the
  // encoded values would have given full white.
  EXPECT_THAT(At(picture, 0, -1), LooksLike(0xb0b0b0));  // twice the light of #808080
  EXPECT_THAT(At(picture, 0, 1), LooksLike(0x808080));
}

TEST_F(PixelTest, ACutOutTextureLeavesHolesAndADistantOneShowsItsMean) {
  const Ref<Environment> air = SceneObject::Create("Air")->Add<Environment>();
  air->ambientSky = air->ambientGround = Color();
  camera->background = Color::Hex(Blue);
  Image halves = Image::Filled({2, 1}, {255, 0, 0, 255});
  // The right texel is green with no alpha: cut out it leaves a hole, but its colour still counts
  // in the mean of a smaller mipmap.
  halves.At(1, 0) = {0, 255, 0, 0};

  const AssetRef<Material> cutOut = Painted({}, "Toon");
  cutOut->SetKeyword("CUTOUT", true);
  cutOut->Set("_MainTex", MakeAsset<Texture>(halves, TextureFilter::Point));
  AddSquare({0, 1, 5}, cutOut);
  const AssetRef<Material> tiled = Painted({});
  tiled->Set("_MainTex", MakeAsset<Texture>(halves, TextureFilter::Trilinear, TextureWrap::Repeat));
  // 64 repeats on a square 16 pixels wide are 4 to a pixel, so all pixel centres fall on the same
  // place in the pattern, and the offset of 0.25 puts it in the middle of the red texel. The mean
  // of red and green is 808000.
  tiled->Set("_MainTex_ST", Vec4(64, 1, 0.25f, 0));  // without mipmaps, every pixel would meet the red texel
  AddSquare({0, -1, 5}, tiled);

  const Image picture = NextPicture();
  EXPECT_THAT(At(picture, -0.25f, 1), LooksLike(Red));
  EXPECT_THAT(At(picture, 0.25f, 1), LooksLike(Blue));
  EXPECT_THAT(At(picture, 0, -1), LooksLike(0x808000));
}

TEST_F(PixelTest, APassDrawsByTheRenderingLayersThatItHasJustWritten) {
  const Ref<MeshRenderer> chosen = AddSquare({-1, 0, 5}, Red);
  // Shares the other square's material, so the rendering layer is all that can tell the two apart
  // in the pass.
  AddSquare({1, 0, 5}, chosen->materials[0]);
  AddPass(RenderEvent::AfterTransparents, [&](CameraFrame& frame) {
    // Set once the squares have already been drawn, so the filter in the next line must read the
    // mask as it is now, not as it was when the frame began.
    chosen->renderingLayerMask |= 1u << 31;
    // The temporary material lives until the end of this statement, which is long enough for the
    // call that gets its bare pointer.
    frame.DrawRenderers({.renderingLayers = 1u << 31, .overrideMaterial = Painted(Color::Hex(Green)).Get()});
  });
  const Image picture = NextPicture();
  EXPECT_THAT(At(picture, -1, 0), LooksLike(Green));
  EXPECT_THAT(At(picture, 1, 0), LooksLike(Red));
}

TEST_F(PixelTest, TheDepthTextureTellsDistances) {
  // Writes the distance in tenths as red, so a square 5 metres away gives 0.5, or 0x80.
  AddAsset("Shaders/Depth.shader", R"(
    #include "Shaders/Include/Common.glsl"
    uniform sampler2D _MainTex;
    #pass Depth
    #include "Shaders/Include/Fullscreen.glsl"
    #fragment
    void main() { fragColor = vec4(EyeDepth(texture(_MainTex, vUv).r) / 10.0, 0.0, 0.0, 1.0); })");
  AddPass(RenderEvent::BeforePostProcessing, [](CameraFrame& frame) {
    frame.commands.Blit(frame.DepthTexture(), frame.ColorTarget(), *Material::OfShader("Depth"));
  });
  AddSquare({0, 0, 5}, Green);
  // Perspective depth is not proportional to distance, so EyeDepth has to undo the projection.
  camera->orthographic = false;
  // The shader reads through a sampler2D, so with multisampling too the depth must arrive as an
  // ordinary texture.
  for (const AntiAliasing way : {AntiAliasing::None, AntiAliasing::Multisample}) {
    camera->antiAliasing = way;
    EXPECT_THAT(At(NextPicture(), 0, 0), LooksLike(0x800000));
  }
}

TEST_F(PixelTest, AScissorEndsWithItsPassEvenIfThatThrows) {
  AddPass(RenderEvent::BeforeOpaques, [](CameraFrame& frame) {
    // Covers pixels 0 to 15 each way. The first look is at pixel 8, inside it; the middle, pixel
    // 32, must stay black. If the scissor outlived the pass, the red square around pixel 48 would
    // be cut away.
    frame.commands.SetScissor(Rect{0, 0, 16, 16});
    frame.commands.ClearColor(Color::Hex(Blue));
    throw std::runtime_error("tripped");
  });
  AddSquare({1, 1, 5}, Red);
  const Image picture = NextPicture();
  EXPECT_THAT(At(picture, -1.5f, -1.5f), LooksLike(Blue));
  EXPECT_THAT(At(picture, 0, 0), LooksLike(Black));
  EXPECT_THAT(At(picture, 1, 1), LooksLike(Red));
  EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::HasSubstr("tripped")));
}

TEST_F(PixelTest, AShaderThatTheDriverRefusesShowsPinkAndCostsOneLine) {
  AddAsset("Shaders/Bad.shader", "#pass\n#vertex\nvoid main() { nonsense(); }\n#fragment\nvoid main() {}");
  AddSquare({0, 0, 5}, Material::OfShader("Bad"));
  // The shader is drawn over several frames, yet its failure may be logged just once.
  RunFrames(2);
  EXPECT_THAT(At(NextPicture(), 0, 0), LooksLike(Pink));
  EXPECT_THAT(TakeErrors(), testing::ElementsAre(testing::ContainsRegex("Shaders/Bad.shader.*near.*nonsense")));
}

TEST_F(PixelTest, ThePictureIsTheSameInANewContext) {
  const auto texture = MakeAsset<Texture>(TextureDescription{{2, 2}, TextureFormat::Alpha8, TextureFilter::Point});
  const AssetRef<Material> material = Painted(Color::Hex(Green));
  material->Set("_MainTex", texture);
  material->blend = Blend::Alpha;
  AddSquare({0, 0, 5}, material);
  RunFrames();
  // Written after a frame has been drawn, so the texture must take a change to one texel, the
  // upper right, and still have it when the picture is built in a new context.
  texture->Write({1, 1}, {1, 1}, Bytes{255});
  const Image before = NextPicture();
  EXPECT_THAT(At(before, 0.25f, 0.25f), LooksLike(Green));
  EXPECT_THAT(At(before, 0.25f, -0.25f), LooksLike(Black));

  // Textures, meshes and shaders have to be built again here, and the comparison after it allows
  // no difference in a single pixel.
  Display::I()->RenewContext();
  EXPECT_TRUE(NextPicture().pixels == before.pixels);
}

TEST_F(PixelTest, ACaptureKeepsItsFrameWhileTheScreenChangesShape) {
  camera->background = Color::Hex(Red);
  RunFrames();
  const AssetRef<RenderTexture> captured = Gpu::I()->CaptureScreen();
  camera->background = Color::Hex(Blue);
  Screen::I()->Reshape({20, 30}, {0, 0, 20, 30});
  EXPECT_EQ(NextPicture().size, Vec2Int(20, 30));
  // Pixel 63 lies outside the new 20 by 30 screen, so the capture must have kept both its old size
  // and its old colour.
  EXPECT_THAT(captured->ReadPixels().At(63, 63), LooksLike(Red));
}

TEST_F(PixelTest, EveryPassOfEveryBuiltInShaderCompiles) {
  const std::filesystem::path builtin = Folders::Program() / "builtin";
  for (const auto& entry : std::filesystem::recursive_directory_iterator(builtin)) {
    if (entry.path().extension() != ".shader") continue;
    // Assets are loaded by their path relative to the builtin folder, so the part before it is cut
    // off.
    const auto shader = BuiltinAssets::I()->LoadNow<Shader>(entry.path().lexically_relative(builtin));
    for (size_t pass = 0; pass < shader->PassCount(); ++pass) {
      EXPECT_TRUE(shader->OnDevice(*Gpu::CurrentDevice(), pass, "")) << shader->Path();
    }
  }
}

TEST_F(PixelTest, ABrokenFilterLeavesThePicture) {
  // The two break at different stages: this one on a #cull value that cannot be parsed, the next
  // on text after the closing brace that is no GLSL.
  AddAsset("Unparsable.shader", "#cull Sideways");
  AddAsset("Bad.shader", std::string(Invert) + "no GLSL");
  for (const char* path : {"Unparsable.shader", "Bad.shader"}) {
    const AssetRef<Material> bad = MakeAsset<Material>(BuiltinAssets::I()->LoadNow<Shader>(path));
    // The material is captured by value, because the loop's variable is gone by the time the pass
    // runs.
    AddPass(RenderEvent::BeforePostProcessing, [bad](CameraFrame& frame) { frame.Filter(*bad); });
  }
  AddSquare({0, 0, 5}, Red);
  // An extra frame repeats both failures, and still each may leave one error only.
  RunFrames();
  EXPECT_THAT(NextPicture().At(32, 32), LooksLike(Red));
  EXPECT_THAT(TakeErrors(),
              testing::ElementsAre(testing::HasSubstr("Unparsable.shader"), testing::HasSubstr("Bad.shader")));
}

}  // namespace
}  // namespace Qel
