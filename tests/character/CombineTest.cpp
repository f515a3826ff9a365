/*
 * Checks how the parts of a character become one skinned mesh on one skeleton, and the tools
 * around that: decimation, texture atlases, compressed vertices and the rebinding of an animator.
 * Most tests build parts with Part, pass them to Combine and then inspect the shared renderer and
 * the nodes under the root. Combining again on the same actor replaces the earlier result, which
 * several tests rely on. The tests of the atlas, the animator and the vertex streams use no parts.
 */
#include "character/combine/AnimatorSnapshot.h"
#include "character/combine/CharacterCustomizationUtility.h"
#include "character/combine/MeshSimplificationUtility.h"
#include "character/combine/MeshSkinningUtility.h"
#include "character/combine/TextureAtlas.h"
#include "character/combine/VertexStreams.h"
#include "character/setups/ClothBoneSetup.h"
#include "character/setups/ConstraintSetup.h"
#include "character/setups/SpringBoneSetup.h"
#include "engine/gpu/Skinning.h"
#include "engine/render/Camera.h"
#include "tests/support/PictureTest.h"

namespace Qel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

// A square that faces the camera and hangs on its second bone.
constexpr std::string_view SquareMesh = R"(
  bone Root 0 0 0
  bone Own 0 0 0
  w 1 1
  v -1 -1 0
  v -1 1 0
  v 1 1 0
  v 1 -1 0
  f
  shape Blink
  d 1 0 1 0)";

// The actor starts with a bare skeleton, a root with hips. Nodes that a part brings along are
// added to it when the parts are combined.
class CombineTest : public PictureTest {
 protected:
  // The flat shader writes its colour without any lighting, so pixels can be compared with the
  // material's colour. Foreign.mat differs from the others in its shader, which matters when slots
  // are grouped.
  CombineTest() {
    AddAsset("QEL_Flat.shader", R"(uniform mat4 _ViewProjection;
      #property vec4 _Color "#ffffff"
      #pass Forward
      #vertex
      void main() { gl_Position = _ViewProjection * aModel * vec4(aPosition, 1.0); }
      #fragment
      void main() { fragColor = _Color; })");
    AddAsset("Square.mesh", SquareMesh);
    AddAsset("Red.mat", R"({"shader": "@QEL_Flat.shader", "properties": {"_Color": "#ff0000"}})");
    AddAsset("Blue.mat", R"({"shader": "@QEL_Flat.shader", "properties": {"_Color": "#0000ff"}})");
    AddAsset("replace_hd.mat", R"({"shader": "@QEL_Flat.shader"})");
    AddAsset("Foreign.mat", R"({"shader": "@Shaders/Unlit.shader"})");
    SceneObject::Create("Hips", root);
  }

  // A part that is skinned to `bone`, a child of the hips.
  Ref<SceneObject> Part(std::string_view kind, std::string_view material, std::string_view bone,
                        std::string_view boneComponents = "", std::string_view rootComponents = "") {
    // The mesh's second bone carries all its weight and is bound to the named node, so moving that
    // node moves the whole square. The tip below it is not skinned to anything. The doubled braces
    // are fmt's way of writing a single one.
    templates.push_back(ParseTemplate(fmt::format(R"({{"name": "ch_001_gl01_{0}001_01", "children": [
      {{"name": "Mesh", "components": {{"SkinnedMeshRenderer":
        {{"mesh": "@Square.mesh", "materials": [{1}], "bones": ["**/Hips", "**/{2}"]}}}}}},
      {{"name": "Character1_Reference", "components": {{{4}}}, "children": [{{"name": "Hips", "children": [
        {{"name": "{2}", "components": {{{3}}}, "children": [{{"name": "{2}Tip", "position": [0, -1, 0]}}]}}]}}]}}]}})",
                                                  kind, material, bone, boneComponents, rootComponents)));
    // The part is the template's own root and not an instance of it, so the template has to be
    // kept for as long as the part is used.
    return &templates.back()->Root();
  }

  // Waits for the result and throws if the parts cannot be combined. The root and the renderer are
  // the same in each call. The renderer goes on drawing the mesh even if the returned context is
  // dropped.
  std::shared_ptr<CharacterCombineContext> Combine(std::vector<Ref<SceneObject>> body,
                                                   std::vector<Ref<SceneObject>> weapons = {}, int weights = 4) {
    return Await(CharacterCustomizationUtility::CombineAsync({body, weapons, weights, true, root, renderer}));
  }

  static constexpr std::string_view Red = R"("@Red.mat")";
  static constexpr std::string_view Blue = R"("@Blue.mat")";
  // The root and the renderer are made from the actor, so it has to be declared before them.
  const Ref<SceneObject> actor = SceneObject::Create("Actor");
  const Ref<SceneObject> root = SceneObject::Create("Character1_Reference", actor);
  const Ref<SkinnedMeshRenderer> renderer = actor->Add<SkinnedMeshRenderer>();
  std::vector<AssetRef<Template>> templates;
};

// Each square has 4 vertices and 6 indices. The face with replace_hd joins the head's slot, which
// gives 12 indices; the coat has 6 and the gun has 6 more. The part with the foreign shader is
// left out, and so is its bone Bag. The last range covers all 24 indices.
TEST_F(CombineTest, SlotsAreGroupedByMaterialAndALastSubMeshSpansAll) {
  const auto context = Combine({Part("hd", Red, "Hair"), Part("tp", Blue, "Coat"),
                                Part("fc", R"("@replace_hd.mat")", "Hair"), Part("ex", R"("@Foreign.mat")", "Bag")},
                               {Part("wpA", Red, "Gun")});
  const Mesh& mesh = *renderer->mesh;
  ASSERT_EQ(mesh.SubMeshCount(), 4);
  EXPECT_EQ(mesh.SubMesh(0), IndexRange(0, 12));
  EXPECT_EQ(mesh.SubMesh(2), IndexRange(18, 6));
  EXPECT_EQ(mesh.SubMesh(3), IndexRange(0, 24));
  EXPECT_EQ(renderer->materials[0]->Name(), "Red");
  // The gun has the head's material and still gets a slot of its own, because it is a weapon.
  EXPECT_EQ(renderer->materials[2], renderer->materials[0]);
  EXPECT_THAT(NodeNames(renderer->bones), ElementsAre("Character1_Reference", "Hips", "Hair", "Coat", "Gun"));
  // The tip comes along as a node although it is no bone of the renderer.
  EXPECT_TRUE(root->FindChild("Hips/Hair/HairTip"));
  ASSERT_EQ(mesh.BlendShapes().size(), 1);
  // Shapes of one name are joined across the parts. Each square moves its vertex 1, so the third
  // square, which starts at vertex 8, contributes vertex 9.
  EXPECT_EQ(mesh.BlendShapes()[0].deltas[2].vertex, 9);

  // The pointer is weak, and the reference above owns nothing either, so the test itself does not
  // keep the vertices alive. After the bake, the disposal and a frame nobody else may hold them.
  const std::weak_ptr bytes = mesh.Packed();
  renderer->Bake();
  context->Dispose();
  RunFrames();
  EXPECT_TRUE(bytes.expired());
}

TEST_F(CombineTest, OfTwoBlendShapesWithOneNameInAMeshTheLastCounts) {
  const Ref<SceneObject> part = Part("fc", Red, "Jaw");
  // The first Blink moves vertex 1 by 1 and the second moves vertex 2 by 5. Only the second may
  // remain, so the two are not added up. The text needs its own line break because SquareMesh ends
  // without one.
  part->GetInChildren<SkinnedMeshRenderer>()->mesh =
      MakeAsset<Mesh>(MeshData::Parse(std::string(SquareMesh) + "\nshape Blink\nd 2 0 5 0"));
  const AssetRef<Mesh> mesh = Combine({part})->combinedMesh;
  ASSERT_EQ(mesh->BlendShapes().size(), 1);
  ASSERT_EQ(mesh->BlendShapes()[0].deltas.size(), 1);
  EXPECT_EQ(mesh->BlendShapes()[0].deltas[0].position.y, 5);
}

TEST_F(CombineTest, TheCombinedMeshIsDrawnWhereItsBonesAre) {
  const Ref<Camera> camera = SceneObject::Create("Camera")->Add<Camera>();
  camera->object->SetPosition({0, 0, -7});
  RunFrames();
  // Both numbers of weights are drawn with skinning in the shader and without it, and the picture
  // has to be the same.
  for (const auto& [weights, inShader] : {std::pair(4, true), {2, true}, {4, false}, {2, false}}) {
    Skinning::I()->inShader = inShader;
    Combine({Part("hd", Red, "Hair"), Part("tp", Blue, "Coat")}, {}, weights);
    // The bones are moved only after combining, so the squares land in the right places only if
    // the vertices follow their bones.
    root->FindDeepChild("Hair")->SetLocalPosition({-2, 0, 0});
    root->FindDeepChild("Coat")->SetLocalPosition({2, 0, 0});
    // The round before has left the weight at 100 on this same renderer.
    renderer->SetBlendShapeWeight(0, 0);
    const Image picture = NextPicture();
    EXPECT_THAT(picture.At(16, 32), LooksLike(0xff0000));
    EXPECT_THAT(picture.At(48, 32), LooksLike(0x0000ff));
    // This pixel lies just beyond the red square's upper left corner. Blink raises that corner by
    // one unit, and then the square covers it.
    EXPECT_NE(picture.At(10, 43), picture.At(16, 32));
    renderer->SetBlendShapeWeight(0, 100);
    EXPECT_THAT(NextPicture().At(10, 43), LooksLike(0xff0000));
  }
}

TEST_F(CombineTest, BadPartsFailAndLeaveTheRendererAlone) {
  const auto fails = [](std::string_view text) { return ThrowsMessage<std::exception>(HasSubstr(text)); };
  EXPECT_THAT([&] { Combine({Part("hd", Red, "Hair"), nullptr}); }, fails("missing"));
  // The square has a single submesh, so a second material has nothing to be drawn on.
  EXPECT_THAT([&] { Combine({Part("hd", R"("@Red.mat", "@Blue.mat")", "Hair")}); },
              fails("more materials than submeshs. (Mesh)"));
  EXPECT_THAT([&] { Combine({Part("hd", "null", "Hair")}); }, fails("no material"));
  EXPECT_THAT([&] { Combine({Part("hd", Red, "Hair")}, {}, 3); }, fails("SkinWeightsCount=3"));

  const Ref<SceneObject> boneless = Part("hd", Red, "Hair");
  // Only the hips are left in the list, while the vertices still refer to bone 1.
  boneless->GetInChildren<SkinnedMeshRenderer>()->bones.pop_back();
  EXPECT_THAT([&] { Combine({boneless}); }, fails("names bone 1"));

  // These nodes serve both checks that follow: a part that asks for Spark cannot tell which one is
  // meant, and any further bone exceeds the limit because the sparks count as well.
  for (int i = 0; i < 256; ++i) SceneObject::Create("Spark", root);
  EXPECT_THAT([&] { Combine({Part("hd", Red, "Spark")}); }, fails("are named Spark"));
  EXPECT_THAT([&] { Combine({Part("hd", Red, "Late")}); }, fails("more than 256 bones"));
  // None of the failures above may have given the renderer a mesh. This has to be asked before the
  // next call, which succeeds.
  EXPECT_FALSE(renderer->mesh);
  // The limit of 256 applies to four weights. With two, a bone index may be larger, as the 300 in
  // the test of the vertex streams shows.
  EXPECT_TRUE(Combine({Part("hd", Red, "Late")}, {}, 2));
}

// Two parts bring a spring for the node Hair, with a stiffness of 5 and of 9, and the earlier part
// wins. The three managers become one that lists the springs of all the parts.
TEST_F(CombineTest, SecondaryMotionFollowsItsNodesAndTheFirstPartDecides) {
  constexpr std::string_view Manager = R"("SpringManager": {})";
  const std::vector parts{
      Part("hd", Red, "Hair",
           R"("SpringBone": {"stiffness": 5, "colliders": ["**/Hair"]}, "SpringSphereCollider": {"radius": 2})",
           Manager),
      Part("ac", Red, "Hair", R"("SpringBone": {"stiffness": 9})", Manager),
      Part("tp", Red, "Scarf", R"("SpringBone": {}, "RotationConstraint": {"sources": [{"bone": "**/Hips"}, {}]})",
           Manager),
      Part("bm", Red, "Skirt", R"("ClothBoneProxy": {"radius": 3})",
           R"("ClothBoneGroupProxy": {"bones": ["**/Skirt"]})")};
  Combine(parts);
  const Ref<SpringBone> hair = root->FindDeepChild("Hair")->Get<SpringBone>();
  EXPECT_EQ(hair->stiffness, 5);
  // References must lead to the actor's own nodes and not back into the part's template. The same
  // goes for the source of the constraint below.
  EXPECT_EQ(hair->colliders.at(0)->object, hair->object);
  EXPECT_EQ(hair->object->Get<SpringSphereCollider>()->radius, 2);
  EXPECT_THAT(NodeNames(root->Get<SpringManager>()->bones), ElementsAre("Hair", "Scarf"));
  EXPECT_EQ(root->GetInChildren<RotationConstraint>()->sources.at(0).bone, root->FindChild("Hips"));
  EXPECT_EQ(root->Get<ClothBoneGroupProxy>()->bones.at(0)->radius, 3);

  // The data is made from the same parts and sent through JSON, and there too the first part's
  // stiffness has to win.
  SpringBoneSerializationData loaded;
  ASSERT_TRUE(FromJson(ToJson(CreateSerializationData<SpringBoneSerializationData>(parts)), loaded, "saved"));
  EXPECT_EQ(loaded.bones.Find("Hair")->settings.stiffness, 5);

  Combine({Part("hd", Red, "Hair")});
  // A Ref turns false once its object is gone. The new head brings no spring, so the old one must
  // not survive on the node, which has the same name.
  EXPECT_FALSE(hair);
  EXPECT_FALSE(root->Get<SpringManager>() || root->Get<ClothBoneGroupProxy>() ||
               root->GetInChildren<RotationConstraint>());
}

TEST_F(CombineTest, DecimationKeepsTheOutlineSubMeshAndDropsUnusedVertices) {
  constexpr int Side = 20;
  std::string grid = "bone Root 0 0 0\nbone Own 0 0 0\nw 1 1\n";
  for (int i = 0; i < Side * Side; ++i) grid += fmt::format("v {} {} 0\n", i % Side, i / Side);
  // The last column is skipped, since vertex 19 would otherwise be joined to vertex 20 at the
  // start of the next row. This leaves 19 x 19 squares, or 2166 indices.
  for (int i = 0; i < Side * (Side - 1); ++i) {
    if (i % Side != Side - 1) grid += fmt::format("f {} {} {} {}\n", i, i + Side, i + Side + 1, i + 1);
  }
  const Ref<SceneObject> part = Part("tp", Red, "Coat");
  part->GetInChildren<SkinnedMeshRenderer>()->mesh = MakeAsset<Mesh>(MeshData::Parse(grid));
  const AssetRef<Mesh> full = Combine({part})->combinedMesh;
  const AssetRef<Mesh> coarse = MakeAsset<Mesh>();
  Await(MeshSimplificationUtility::SimplifyAsync(full, 0.3f, coarse, true));

  // 0.3 of the 2166 indices are about 650, and the tolerance of 30 indices is ten triangles.
  EXPECT_NEAR(coarse->SubMesh(0).count, full->SubMesh(0).count * 0.3, 30);
  // With a single slot, the last submesh that spans all equals the first, and it has to shrink
  // along with it.
  EXPECT_EQ(coarse->SubMesh(1), coarse->SubMesh(0));
  EXPECT_LT(coarse->Packed()->VertexCount(), Side * Side / 2);
  // The coat comes after the root and the hips, so its index is 2. Decimation must keep the
  // combined numbering.
  EXPECT_EQ(coarse->Packed()->ReadAttribute(Attribute::BlendIndices)[0].x, 2);
  EXPECT_EQ(coarse->BindPoses(), full->BindPoses());
}

// No frame runs between the calls, so the time has to come back exactly. 3.4 means three full
// loops and a part of the fourth, and the loops must be kept too. The trigger that is still
// pending is dropped.
TEST_F(CombineTest, ARebindKeepsParametersAndStatesButNoTriggers) {
  const Ref<Animator> animator = Instantiate(ParseTemplate(R"({"components": {"Animator": {"controller": {
    "floats": {"speed": 0}, "triggers": ["hit"],
    "layers": [{"states": [{"name": "stand"}, {"name": "run", "clip": {"length": 1, "loop": true}}]}]}}}})"))
                                     ->Get<Animator>();
  animator->Play("run", 0, 3.4f);
  animator->SetFloat("speed", 2);
  animator->SetTrigger("hit");
  AnimatorUtility::Rebind(*animator);
  EXPECT_TRUE(animator->CurrentState().IsName("run"));
  EXPECT_FLOAT_EQ(animator->CurrentState().normalizedTime, 3.4f);
  EXPECT_EQ(animator->GetFloat("speed"), 2);
  EXPECT_FALSE(animator->GetBool("hit"));
}

// The second source has 9 x 9 pixels and so is larger than the whole atlas of 8 x 8; it has to be
// scaled down to fit its cell. The rectangles are fractions of the atlas, hence the factor 8.
TEST_F(CombineTest, AnAtlasGivesEachSourceACell) {
  const std::vector sources{Material::OfShader("Unlit"), Material::OfShader("Unlit")};
  sources[0]->Set("_MainTex", MakeAsset<Texture>(Image::Filled({2, 2}, {255, 0, 0, 255})));
  sources[1]->Set("_MainTex", MakeAsset<Texture>(Image::Filled({9, 9}, {0, 0, 255, 255})));
  const AtlasMaterial atlas = CombineMaterials(*sources[0], sources, {{{"_MainTex", 8}}});
  const Vec2Int second(atlas.rects[1].Center() * 8.0f);
  EXPECT_THAT(atlas.material->GetTexture("_MainTex")->ReadPixels().At(second.x, second.y), LooksLike(0x0000ff));
  EXPECT_THROW(CombineMaterials(*sources[0], sources, {{{"_Other", 8}}}), std::runtime_error);
}

TEST(VertexStreams, CompressionRoundsClampsAndNormalises) {
  MeshData data{.positions = {{}}, .skin = {{{0, 1, 2, 0}, {0.2f, 0.5f, 0.3f, 0}}}};
  const auto source = std::make_shared<PackedMesh>(data.Pack());
  source->Stream<VertexDataCTT>(1)[0].texCoord1 = {-0.2f, 0.5f, 1.3f, NAN};
  PackedMesh target;
  target.SetVertexBufferParams(1, CreateVertexAttributeDescriptors(2));
  // The last argument maps the bones of the source to those of the target: 0 to 7, 1 to 8 and 2 to
  // 300.
  CopyVertices(MeshDataWrapper::Validate(source, "source"), target, {.length = 1}, std::array{7, 8, 300});

  // 0.5 * 255 is 127.5 and rounds up to 128. Values outside 0 to 1 are clamped, and NAN ends up as
  // 255.
  EXPECT_THAT(target.Stream<VertexDataCompressedCTT>(1)[0].texCoord1, ElementsAre(0, 128, 255, 255));
  // With room for two weights the largest, 0.5 and 0.3, remain and are divided by their sum of
  // 0.8.
  EXPECT_EQ(target.ReadAttribute(Attribute::BlendWeight)[0], Vec4(0.625f, 0.375f, 0, 0));
  EXPECT_EQ(target.ReadAttribute(Attribute::BlendIndices)[0], Vec4(8, 300, 0, 0));
  // Half floats just above 1 are 2^-10 apart, so this value lies midway between 0xbc00 and 0xbc01.
  // Rounding to even would give 0xbc00.
  EXPECT_EQ(FloatToHalf(-1 - 0x1p-11f), 0xbc01);  // a tie goes away from zero
  // Anything this far beyond the largest half float, 65504, becomes infinity.
  EXPECT_EQ(FloatToHalf(1e9f), 0x7c00);
}

}  // namespace
}  // namespace Qel
