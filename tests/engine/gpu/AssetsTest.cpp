/*
 * Loads textures, meshes, materials and shaders from file texts put in by AddAsset, and checks
 * what they hold, what broken files lead to, and what is sent to the graphics device. Where the
 * device matters, a CountingDevice is installed first and its counters are compared before and
 * after. The other tests read the assets' own data.
 */
#include "engine/assets/BuiltinAssets.h"
#include "engine/gpu/CountingDevice.h"
#include "engine/gpu/Gpu.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// None of these has a device unless it asks for one: that is how a server loads the same assets.
class GpuAssetsTest : public EngineTest {
 protected:
  template <class T>
  AssetRef<T> Load(const std::string& path, std::string_view content) {
    AddAsset(path, content);
    return Await(BuiltinAssets::I()->Load<T>(path));
  }

  static CountingDevice& UseCountingDevice() {
    // Gpu owns the device, so the reference that is returned lasts only until another one is set.
    Gpu::I()->SetDevice(std::make_unique<CountingDevice>());
    return static_cast<CountingDevice&>(*Gpu::CurrentDevice());
  }
};

TEST_F(GpuAssetsTest, APictureSurvivesItsFileAndKeepsItsCorners) {
  Image image = Image::Filled({3, 2}, {10, 20, 30, 40});
  image.At(0, 1) = {255, 0, 0, 255};
  AddAsset("a.png", AsText(image.EncodePng()));
  const auto tiled = Load<Texture>("a.texture", R"({"image": "@a.png"})");
  EXPECT_TRUE(tiled->ReadPixels().pixels == image.pixels);
  EXPECT_EQ(tiled->Size(), Vec2Int(3, 2));
  EXPECT_EQ(tiled->Description().wrap, TextureWrap::Repeat);
}

TEST_F(GpuAssetsTest, AMeshFileHoldsValuesUntilTheyChange) {
  const auto mesh = Load<Mesh>("a.mesh", R"(
    bone Root 0 0 0
    bone Tip 0 2 0
    v 0 0 0
    c #ff000080
    w 0 1 1 3
    v 0 2 0 .5 1
    v 2 2 0
    v 2 0 0
    f
    submesh
    f 0 1 2
    shape Lean
    d 1 1 0 0)");
  const MeshData& data = mesh->Data();
  // A bare "f" makes a fan of all the vertices so far, 0 1 2 and 0 2 3. These are six indices, so
  // the second submesh starts at 6.
  EXPECT_THAT(data.indices, ElementsAre(0, 1, 2, 0, 2, 3, 0, 1, 2));
  EXPECT_EQ(mesh->SubMesh(1), (IndexRange{6, 3}));
  EXPECT_EQ(data.colors[0], Color32());
  // A "c" or "w" line holds for the vertices after it, so vertex 0 keeps the default colour and
  // vertex 3 has the new one. Texture coordinates belong to their own vertex and aren't carried
  // on.
  EXPECT_EQ(data.colors[3], (Color32{255, 0, 0, 128}));
  EXPECT_THAT(data.uvs, ElementsAre(Vec2(), Vec2(0.5f, 1), Vec2(), Vec2()));
  EXPECT_EQ(data.normals[0], -Axis::Forward);
  // Weights are scaled to a sum of 1: 1 and 3 become 0.25 and 0.75.
  EXPECT_THAT(data.skin[2].weights, ElementsAre(0.25f, 0.75f, 0, 0));
  EXPECT_EQ(TransformPoint(data.bindPoses[1], {0, 2, 0}), Vec3());
  EXPECT_EQ(mesh->FindBlendShape("Lean"), 0);
  EXPECT_EQ(mesh->LocalBounds(), Bounds::MinMax({}, {2, 2, 0}));
}

TEST_F(GpuAssetsTest, AMaterialLaysItsValuesOverTheShadersAndItsCopyGoesItsOwnWay) {
  const auto material = Load<Material>("Red.mat", R"({
    "shader": "@Shaders/Toon.shader", "blend": "Additive", "keywords": ["SHINE"], "properties": {"_Color": "#ff0000"}})");
  EXPECT_EQ(material->GetColor("_Color"), Color::Hex(0xff0000));
  // The material doesn't set this one, so the value comes from the shader.
  EXPECT_EQ(material->GetFloat("_Cutoff"), 0.5f);
  EXPECT_FALSE(material->HasProperty("_Unknown"));
  EXPECT_EQ(material->StateOf(0).blend, Blend::Additive);
  // The material's blend must not reach the shadow pass.
  EXPECT_EQ(material->StateOf(*material->shader->FindPass(PassTag::ShadowCaster)).blend, Blend::Off);

  const AssetRef<Material> copy = material->Copy();
  copy->Set("_Color", Color());
  EXPECT_EQ(copy->Name(), "Red (Instance)");
  EXPECT_TRUE(copy->HasKeyword("SHINE"));
  EXPECT_EQ(material->GetColor("_Color"), Color::Hex(0xff0000));
  EXPECT_FALSE(Shader::Find("Hidden/Nothing"));
}

TEST_F(GpuAssetsTest, ABrokenFileGivesAPlaceholderAndOneLineWithItsPathAndTheReason) {
  const Bytes png = Image::Filled({16, 16}, {}).EncodePng();
  // The width is stored at bytes 16 to 19, highest first, so 16 becomes 0x7f10 = 32528. The size
  // has to be refused as such, before the damage is noticed.
  const std::string huge = std::string(AsText(png)).replace(18, 1, "\x7f");  // the width's third byte
  const std::string triangle = "v 0 0 0\nv 0 1 0\nv 1 0 0\n";
  const std::tuple<std::string, std::string, std::string> cases[] = {
      {"empty.png", "", "no PNG or JPEG"},
      {"cut.png", std::string(AsText(png).substr(0, 50)), "damaged"},
      {"huge.png", huge, "too large"},
      {"bare.texture", "{}", "no image"},
      {"empty.mesh", "", "no faces"},
      {"far.mesh", triangle + "f 0 1 3", "vertex that isn't there"},
      {"nan.mesh", "v nan 0 0", "in the line 'v nan 0 0'"},
      {"bone.mesh", "w 0 1\n" + triangle + "f", "bone that isn't there"},
      {"shape.mesh", triangle + "f\nshape a\nd 3 0 0 0", "vertex that isn't there"},
      {"empty.shader", "", "no #pass"},
      {"blend.shader", "#pass\n#blend Often", "'Often' is unknown"},
      {"half.shader", "#pass\n#vertex\nvoid main() {}", "lacks"},
      {"cut.mat", "{", "line 1"},
  };
  for (const auto& [path, content, reason] : cases) {
    SCOPED_TRACE(path);
    EXPECT_TRUE(Load<Asset>(path, content));
    // Exactly one error for each file, with both its path and the reason; taking the errors also
    // clears them for the next case.
    EXPECT_THAT(TakeErrors(), ElementsAre(testing::AllOf(HasSubstr(path), HasSubstr(reason))));
  }
}

TEST_F(GpuAssetsTest, OnlyTheRowsThatWereWrittenGoToTheDeviceAgain) {
  CountingDevice& device = UseCountingDevice();
  const auto atlas = MakeAsset<Texture>(TextureDescription{{100, 100}, TextureFormat::Alpha8});
  atlas->OnDevice(device);
  // The first upload sends the whole texture and must not be counted.
  device.uploadedBytes = 0;
  atlas->Write({10, 50}, {2, 2}, Bytes(4, 255));
  atlas->Write({0, 48}, {1, 1}, Bytes(1, 255));
  atlas->OnDevice(device);
  atlas->OnDevice(device);
  // Rows 48, 50 and 51 at 100 bytes each. Row 49 lies between them but is unchanged, and the last
  // OnDevice finds nothing left to send.
  EXPECT_EQ(device.uploadedBytes, 300);
  EXPECT_THROW(atlas->Write({99, 0}, {2, 1}, Bytes(2)), std::out_of_range);
  EXPECT_THROW(atlas->Write({0, 0}, {2, 2}, Bytes(3)), std::out_of_range);
}

TEST_F(GpuAssetsTest, AnIndexBeyondTheVerticesNeverReachesTheDevice) {
  CountingDevice& device = UseCountingDevice();
  VertexStream stream;
  stream.SetVertices(std::vector<StreamVertex>(3));
  // Three vertices allow indices 0 to 2. The draw must throw before the device counts a call.
  stream.SetIndices(std::array{0u, 1u, 3u});
  EXPECT_THROW(Gpu::I()->Commands().Draw({stream, stream.All(), *Material::Placeholder()}), std::out_of_range);
  EXPECT_EQ(device.drawCalls, 0);
}

TEST_F(GpuAssetsTest, TemporaryTargetsAreLentAgainAndFreedWhenIdle) {
  CountingDevice& device = UseCountingDevice();
  RunFrames();
  const size_t before = device.resources;
  CommandBuffer& commands = Gpu::I()->Commands();
  RenderTexture& first = commands.Temporary({{8, 8}});
  commands.SetTarget(first);
  // The first target is still lent out, so an equal request has to get another.
  EXPECT_NE(&commands.Temporary({{8, 8}}), &first);
  commands.Release(first);
  EXPECT_EQ(&commands.Temporary({{8, 8}}), &first);
  // Only the first was ever set as a target, and only that one has taken up a resource on the
  // device. After an idle second it is given back.
  EXPECT_EQ(device.resources, before + 1);
  RunFor(1);
  EXPECT_EQ(device.resources, before);
}

}  // namespace
}  // namespace Qel
