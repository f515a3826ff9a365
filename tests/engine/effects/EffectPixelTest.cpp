/*
 * Builds small scenes from JSON text, draws them into a 64 by 64 picture, and compares single
 * pixels or counts of white ones with what geometry and timing predict. The fixture's camera
 * stands at z = -5 and looks along +z, so a smaller z is nearer. Draw stores the picture that At
 * reads, so a test has to draw again after a change before it looks. Drawing also moves the scene
 * on by a frame, which the trail test uses as its clock.
 */
#include "engine/effects/LineRenderer.h"
#include "engine/effects/ParticleRenderer.h"
#include "engine/effects/Projector.h"
#include "engine/effects/SpriteRenderer.h"
#include "engine/effects/TrailRenderer.h"
#include "engine/render/Camera.h"
#include "tests/engine/effects/EffectsFixture.h"
#include "tests/support/PictureTest.h"

namespace Qel {
namespace {

constexpr uint32_t Red = 0xff0000, Green = 0x00ff00, Blue = 0x0000ff, White = 0xffffff, Black = 0x000000;

// The screen is 64 pixels across, and shows 4 metres around the origin.
class EffectPixelTest : public WithEffects<PictureTest> {
 protected:
  // Turns metres into a pixel at 16 pixels to the metre, with y pointing up: (-0.9, 0.9) gives
  // 17.6 and 46.4, cut to column 17 and row 46. Places must stay within -2 to just under 2 on both
  // axes.
  Color32 At(float x, float y) const {
    return picture.At(static_cast<int>(32 + x * 16), static_cast<int>(32 + y * 16));
  }
  void Draw() { picture = NextPicture(); }

  // Red and green above, blue and white below.
  static AssetRef<Texture> FourColours() {
    // The fill is opaque white and is left standing at (1, 0), which makes the lower right corner.
    // Point filtering keeps the four colours from mixing when the texture is enlarged.
    Image image = Image::Filled({2, 2}, {});
    image.At(0, 1) = {255, 0, 0};
    image.At(1, 1) = {0, 255, 0};
    image.At(0, 0) = {0, 0, 255};
    return MakeAsset<Texture>(image, TextureFilter::Point);
  }
  // The single default burst and the lack of looping leave one particle that lives for a second.
  // Both arguments are pasted in as JSON fields; an empty one leaves a comma before the closing
  // brace, which the parser has to accept.
  Ref<ParticleRenderer> OneParticle(std::string_view system, std::string_view renderer = "") {
    return Make(fmt::format(R"("ParticleSystem": {{"bursts": [{{}}], "looping": false, {}}},
        "ParticleRenderer": {{"materials": ["@Effects/Plain.mat", "@Effects/Plain.mat"], {}}})",
                            system, renderer))
        ->Get<ParticleRenderer>();
  }

  const Ref<Camera> camera =
      Make(R"("Camera": {"orthographic": true, "orthographicSize": 2, "farClip": 20, "antiAliasing": "None"})",
           {0, 0, -5})
          ->Get<Camera>();
  Image picture;
};

TEST_F(EffectPixelTest, AParticleFacesTheCameraAndFollowsItsLife) {
  const auto renderer = OneParticle(R"("size": 2, "sizeOverLife": [[0, 1], [0.5, 0.25]], "customColor": "#ffffff")");
  // The object is turned away on purpose: the particle must still show its texture upright and
  // square to the camera.
  renderer->object->SetRotation(FromEuler({50, 120, 0}));
  renderer->properties.Set("_MainTex", FourColours());
  Draw();
  EXPECT_THAT(At(-0.9f, 0.9f), LooksLike(Red));
  EXPECT_THAT(At(0.9f, -0.9f), LooksLike(White));
  EXPECT_THAT(At(1.1f, 0), LooksLike(Black));

  renderer->tiles = {2, 2};
  renderer->animatesTiles = true;
  renderer->object->Get<ParticleSystem>()->customColor->a = 0.5f;
  // At 0.6 of its life the size curve has been level at 0.25 since 0.5, so the particle is 2 *
  // 0.25 = 0.5 metres wide and ends 0.25 from the centre. Of four tiles, 0.6 * 4 = 2.4 selects the
  // third, the blue one, and half alpha over black turns it into 0x000080.
  RunFor(0.6);
  Draw();
  EXPECT_THAT(At(0.1f, 0.1f), LooksLike(0x000080));
  EXPECT_THAT(At(0.4f, 0), LooksLike(Black));
}

TEST_F(EffectPixelTest, AParticleBeforeTheCameraDoesNotFillTheView) {
  camera->orthographic = false;
  OneParticle(R"("size": 3)");
  // Three metres seen from 0.2 metres away would cover the whole view, yet fully white pixels have
  // to stay below 15 % of it. The check of the centre after the loop makes sure that this isn't
  // met by drawing nothing.
  for (const float distance : {0.2f, 0.7f, 2.0f}) {
    camera->object->SetPosition({0, 0, -distance});
    const float share = std::ranges::count(NextPicture().pixels, Color32()) / (64 * 64.0f);
    EXPECT_LT(share, 0.15f) << distance;
  }
  EXPECT_THAT(NextPicture().At(32, 32), LooksLike(White));
}

TEST_F(EffectPixelTest, EachFacingIsSeenFromItsSide) {
  // The share of a square metre that is seen from the front, and from steeply above.
  const std::tuple<std::string_view, float, float> cases[] = {
      {R"("facing": "Camera")", 1, 1},
      {R"("facing": "Upright")", 1, 0.5f},
      {R"("facing": "Ground")", 0, 0.87f},
      {R"("facing": "Object", "mesh": "@Meshes/Cube.mesh")", 1, 1.37f},
      {R"("facing": "Tumbling", "aspect": 2)", 2, 1},
  };
  // Stepping back along the camera's own forward axis keeps the origin in the middle at any pitch.
  // A square metre facing the camera covers 16 * 16 = 256 pixels, so the quotient is an area in
  // square metres. From 60 degrees an upright square shows cos 60 = 0.5, one on the ground sin 60
  // = 0.87, and a cube both, 1.37.
  const auto areaFrom = [this](float pitch) {
    camera->object->SetRotation(FromEuler({pitch, 0, 0}));
    camera->object->SetPosition(camera->object->Forward() * -5.0f);
    return std::ranges::count(NextPicture().pixels, Color32()) / 256.0f;
  };
  for (const auto& [fields, front, above] : cases) {
    const auto renderer = OneParticle("\"size\": 1", fields);
    EXPECT_NEAR(areaFrom(0), front, 0.05f) << fields;
    EXPECT_NEAR(areaFrom(60), above, 0.05f) << fields;
    // The particle has to be gone before the next case, or its pixels would be counted there too.
    Destroy(renderer->object);
    RunFrames();
  }
}

TEST_F(EffectPixelTest, TheYoungestOrTheNearestLiesOnTop) {
  const auto renderer = OneParticle(R"("colors": ["#ff0000"])");
  Draw();
  const auto system = renderer->object->Get<ParticleSystem>();
  // New colours apply only to particles emitted from now on, so the first one stays red. The green
  // one is younger but a metre farther away, which tells the two sorting orders apart.
  system->colors = {Color::Hex(Green)};
  system->Emit(1, {0, 0, 1});
  Draw();
  EXPECT_THAT(At(0, 0), LooksLike(Green));
  renderer->sortsByDistance = true;
  for (const bool orthographic : {true, false}) {
    camera->orthographic = orthographic;
    Draw();
    EXPECT_THAT(At(0, 0), LooksLike(Red));
  }
}

TEST_F(EffectPixelTest, FastParticlesStretchAndDrawTrails) {
  // After half a second at 2 metres a second the spark is centred on y = 0. Its stretch adds 2 *
  // 0.5 = 1 metre along the flight, while its width remains 0.25, from x = -1.125 to -0.875. The
  // right side of the texture leads, so green is at the upper left and blue at the lower right.
  const auto spark = OneParticle(R"("size": 0.25, "speed": 2)", R"("facing": "Velocity", "stretchSeconds": 0.5)");
  spark->object->SetPose({-1, -1, 0}, LookRotation(Axis::Up, Axis::Right));
  spark->properties.Set("_MainTex", FourColours());
  // The comet has flown about 6 * 0.5 = 3 metres, past the picture's edge at 2. Its trail reaches
  // back 6 * 0.35 = 2.1 metres, to about 0.9, so 1.8 is covered and 0.6 is not.
  const auto comet = OneParticle(R"("size": 0.5, "speed": 6, "trailSeconds": 0.35)");
  comet->object->SetPose({0, 1.5f, 0}, LookRotation(Axis::Right));
  RunFrames(30);
  Draw();
  EXPECT_THAT(At(-1.05f, 0.5f), LooksLike(Green));
  EXPECT_THAT(At(-0.95f, -0.5f), LooksLike(Blue));
  EXPECT_THAT(At(-0.8f, 0), LooksLike(Black));
  EXPECT_THAT(At(1.8f, 1.5f), LooksLike(White)) << "the head has left the picture, the trail has not";
  EXPECT_THAT(At(0.6f, 1.5f), LooksLike(Black));
}

TEST_F(EffectPixelTest, ALineKeepsItsWidthAroundCornersAndPassesOverBadPoints) {
  const auto line = Make(R"("LineRenderer": {"materials": ["@Effects/Plain.mat"], "widthMultiplier": 0.5, "loop": true,
      "points": [[-1, -1, 0], [-1, 1, 0], [1, 1, 0], [0, 0, 0], [1, -1, 0]]})")
                        ->Get<LineRenderer>();
  // JSON has no NaN, so the point is spoilt here. The line must join its neighbours directly,
  // which completes a square with corners at 1 and -1. With half a width of 0.25 the band lies
  // between 0.75 and 1.25, and 1.2 on both axes is only covered if the corners are filled out.
  line->points[3].x = NAN;
  Draw();
  for (const Vec2& on : {Vec2(-1.2f, -1.2f), Vec2(1.2f, 1.2f), Vec2(0, -0.8f), Vec2(0.8f, 0)}) {
    EXPECT_THAT(At(on.x, on.y), LooksLike(White)) << on.x << " " << on.y;
  }
  EXPECT_THAT(At(0, 0.7f), LooksLike(Black));
  EXPECT_THAT(At(1.3f, 0), LooksLike(Black));

  // One point or none makes no segment. The point that is left at first is (-1, -1), just where
  // the pixel is read.
  for (const size_t count : {1, 0}) {
    line->points.resize(count);
    Draw();
    EXPECT_THAT(At(-1, -1), LooksLike(Black));
  }
}

TEST_F(EffectPixelTest, ATrailFollowsRunsOutAndForgetsAJump) {
  const auto trail = Make(R"("TrailRenderer": {"materials": ["@Effects/Plain.mat"], "widthMultiplier": 0.5, "time": 0.5,
      "minVertexDistance": 0.7, "color": [[0, "#ff0000"], [1, "#0000ff"]]})")
                         ->Get<TrailRenderer>();
  // Each of the 46 frames moves the object by 1/15 metre, 4 metres a second, from x = -1.5 to 1.5.
  // A trail of 0.5 seconds is then 2 metres long and ends at -0.5, between two vertices that are
  // 0.7 apart, so the end must be cut to the exact time.
  const auto fly = [&](float y) {
    for (int frame = 0; frame <= 45; ++frame) {
      trail->object->SetPosition({-1.5f + frame / 15.0f, y, 0});
      Draw();
    }
  };
  fly(1);
  EXPECT_GT(At(1.4f, 1).r, 230);
  EXPECT_GT(At(-0.4f, 1).b, 230);
  EXPECT_THAT(At(-0.6f, 1), LooksLike(Black));

  // Five seconds outlast the whole second flight, so a link drawn from (1.5, 1) to (-1.5, -1)
  // would still be visible, and it would cross the origin.
  trail->time = 5;
  trail->Clear();
  fly(-1);
  EXPECT_THAT(At(0, 0), LooksLike(Black));
  EXPECT_THAT(At(0, 1), LooksLike(Black));

  trail->time = 0.5f;
  trail->autodestruct = true;
  RunFor(0.4);
  EXPECT_TRUE(trail);
  RunFor(0.2);
  EXPECT_FALSE(trail);
}

TEST_F(EffectPixelTest, AProjectorPaintsWhatIsInItsBoxEvenFromWithin) {
  const auto wall = [this](const Vec3& position, float size) {
    Make(R"("MeshRenderer": {"mesh": "@Meshes/Quad.mesh", "materials": ["@Materials/Unlit.mat"]})", position)
        ->SetLocalScale(Vec3(size));
  };
  // The large wall lies inside the projector's box, which reaches 0.5 metres to either side of z =
  // 0. The small one at z = -2 is outside it until the depth grows to 14, when the box also
  // encloses the camera at z = -5.
  wall({0, 0, 0}, 4);
  wall({0.5f, 0.5f, -2}, 0.5f);
  const auto projector = Make(R"("Projector": {"size": [2, 2, 1]})")->Get<Projector>();
  projector->materials = {Material::OfShader("Decal")};
  projector->properties.Set("_MainTex", FourColours());
  Draw();
  EXPECT_THAT(At(-0.5f, 0.5f), LooksLike(Red));
  EXPECT_THAT(At(-0.5f, -0.5f), LooksLike(Blue));
  EXPECT_THAT(At(-1.2f, 0.5f), LooksLike(White));
  EXPECT_THAT(At(0.5f, 0.5f), LooksLike(White)) << "it stands before the box";

  projector->size.z = 14;
  camera->orthographic = false;
  Draw();
  EXPECT_THAT(At(0.55f, 0.55f), LooksLike(Green));
  projector->size.z = 0;
  Draw();
  EXPECT_THAT(At(-0.3f, 0.3f), LooksLike(White));
}

TEST_F(EffectPixelTest, ASoftEffectFadesBeforeAWall) {
  Make(R"("MeshRenderer": {"mesh": "@Meshes/Quad.mesh", "materials": ["@Materials/Unlit.mat"]})", {0, 0, 0.25f});
  // The wall is 0.25 metres behind the effect, where half its strength is left: red and white in
  // equal parts give 0xff8080. The wall ends at x = 0.5, so at x = 1 nothing is behind and the red
  // is full.
  OneParticle(R"("size": 3, "colors": ["#ff0000"])")->materials = {Material::OfShader("SoftEffect")};
  Draw();
  EXPECT_THAT(At(0, 0), LooksLike(0xff8080));
  EXPECT_THAT(At(1, 0), LooksLike(Red));
}

TEST_F(EffectPixelTest, ASlicedSpriteKeepsItsBorders) {
  const auto renderer = Make(R"("SpriteRenderer": {"pixelsPerUnit": 2, "size": [3, 2]})")->Get<SpriteRenderer>();
  // Drawing without a sprite has to be harmless.
  Draw();
  renderer->sprite = MakeAsset<Sprite>(FourColours(), std::nullopt, Insets{.left = 1});
  Draw();
  EXPECT_THAT(At(-0.4f, 0.4f), LooksLike(Red));
  EXPECT_THAT(At(0.6f, 0.4f), LooksLike(Black));
  // Unsliced, the sprite ignores "size" and measures 2 pixels / 2 per unit = 1 metre. Sliced, it
  // fills 3 by 2 metres and its left border keeps its one pixel, 0.5 metres, from x = -1.5 to -1.
  // Plain stretching would still be red at -0.9.
  renderer->drawMode = SpriteDrawMode::Sliced;
  Draw();
  EXPECT_THAT(At(-1.1f, 0.9f), LooksLike(Red));
  EXPECT_THAT(At(-0.9f, 0.9f), LooksLike(Green));
}

TEST_F(EffectPixelTest, ADrawingInTheWorldOutlivesAFullAtlas) {
  AddAsset("Green.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 600 600">
                             <rect width="600" height="600" fill="#0f0"/></svg>)");
  const Ref<SceneObject> drawing = Make(R"("SpriteRenderer": {"sprite": "@Green.svg"})");
  // Asks the same sprite for a second, larger region between making the object and drawing it; the
  // renderer must still find the drawing afterwards.
  drawing->Get<SpriteRenderer>()->sprite->RegionFor({900, 900});
  RunFrames();
  Draw();
  EXPECT_THAT(At(0, 0), LooksLike(Green));
}

}  // namespace
}  // namespace Qel
