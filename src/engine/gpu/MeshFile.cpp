/*
 * Turns the text of a .mesh file into MeshData. Parse hands each line to one MeshFileReader, which
 * picks a method by the line's first word and lets it consume the rest. The reader keeps state
 * between lines, so their order counts: n, c and w apply to later vertices, f may take the
 * vertices since the face before, and d extends the latest shape. Finish validates the result and
 * hands it over.
 */
#include "engine/fields/Fields.h"
#include "engine/gpu/Mesh.h"
#include "engine/gpu/Words.h"

namespace Qel {
namespace {

template <class Vector>
Vector ReadVector(Words& words) {
  Vector vector;
  for (int i = 0; i < Vector::length(); ++i) vector[i] = words.Number<float>();
  return vector;
}

// Appends `value` for the newest vertex, if there is one. A list stays empty until some vertex has a value for it.
template <class T>
void Append(std::vector<T>& list, size_t vertexCount, const std::optional<T>& value) {
  if (!value && list.empty()) return;
  // If the third vertex is the first with a value, the list grows from 0 to 3, and the two earlier
  // vertices get defaults.
  list.resize(vertexCount);
  if (value) list.back() = *value;
}

// Reads a .mesh file line by line. Normal, colour and weights hold for all vertices that follow, which keeps files
// small.
class MeshFileReader {
 public:
  void ReadLine(Words words) {
    const std::string_view kind = words.Next();
    if (kind.empty() || kind.starts_with('#')) return;
    if (kind == "v") {
      ReadVertex(words);
    } else if (kind == "n") {
      normal = Normalized(ReadVector<Vec3>(words));
    } else if (kind == "c") {
      color = Color32::From(ValueFromJson<Color>(words.Next()));
    } else if (kind == "w") {
      ReadWeights(words);
    } else if (kind == "f") {
      ReadFace(words);
    } else if (kind == "submesh") {
      BeginSubMesh();
    } else if (kind == "bone") {
      ReadBone(words);
    } else if (kind == "shape") {
      mesh.blendShapes.push_back({std::string(words.Next())});
    } else if (kind == "d") {
      ReadDelta(words);
    } else {
      throw std::runtime_error("an unknown word stands first");
    }
    // The methods above take the words by reference, so what is left here is surplus, such as a
    // fifth pair of bone and weight.
    if (!words.AtEnd()) throw std::runtime_error("too much stands");
  }

  // Call it once, after the last line, because it moves the mesh out of the reader.
  MeshData Finish() {
    if (mesh.indices.empty()) throw std::runtime_error("it has no faces");
    // Comes before ComputeNormals, so that the indices are known to point at vertices by then.
    mesh.Validate();
    if (mesh.normals.empty()) mesh.ComputeNormals();
    return std::move(mesh);
  }

 private:
  void ReadVertex(Words& words) {
    // Each call takes the next two numbers if any words are left, so the first yields the uv and
    // the second the uv2.
    const auto nextUv = [&words] { return words.AtEnd() ? std::nullopt : std::optional(ReadVector<Vec2>(words)); };
    mesh.positions.push_back(ReadVector<Vec3>(words));
    const size_t count = mesh.positions.size();
    Append(mesh.uvs, count, nextUv());
    Append(mesh.uvs2, count, nextUv());
    Append(mesh.normals, count, normal);
    Append(mesh.colors, count, color);
    Append(mesh.skin, count, weights);
  }

  void ReadWeights(Words& words) {
    SkinWeights read;
    float sum = 0;
    for (size_t i = 0; i < read.bones.size() && !words.AtEnd(); ++i) {
      read.bones[i] = words.Number<uint16_t>();
      read.weights[i] = std::max(words.Number<float>(), 0.0f);
      sum += read.weights[i];
    }
    // Negative weights count as 0, and a line without words leaves the sum at 0 too. Either would
    // make the division below meaningless.
    if (sum <= 0) throw std::runtime_error("the weights add up to nothing");
    // Weights of 3 and 1 become 0.75 and 0.25.
    for (float& weight : read.weights) weight /= sum;
    weights = read;
  }

  void ReadFace(Words& words) {
    std::vector<uint32_t> corners;
    while (!words.AtEnd()) corners.push_back(words.Number<uint32_t>());
    // A bare f takes the vertices since the previous face, even if that one listed its corners:
    // with 4 vertices before and 4 new ones, it takes 4 to 7.
    if (corners.empty()) {
      for (size_t i = verticesBeforeFace; i < mesh.positions.size(); ++i) corners.push_back(static_cast<uint32_t>(i));
    }
    verticesBeforeFace = mesh.positions.size();
    if (corners.size() < 3) throw std::runtime_error("a face has fewer than three corners");
    // Faces before the first submesh line still need a range to be counted in.
    if (mesh.subMeshes.empty()) BeginSubMesh();
    // A fan around the first corner: 0 1 2 3 gives the triangles 0 1 2 and 0 2 3, and adds 6 to
    // the count.
    for (size_t i = 2; i < corners.size(); ++i) {
      mesh.indices.insert(mesh.indices.end(), {corners[0], corners[i - 1], corners[i]});
      mesh.subMeshes.back().count += 3;
    }
  }

  void BeginSubMesh() { mesh.subMeshes.push_back({static_cast<uint32_t>(mesh.indices.size()), 0}); }

  void ReadBone(Words& words) {
    words.Next();  // the name is only for human readers
    const Vec3 position = ReadVector<Vec3>(words);
    const Vec3 angles = words.AtEnd() ? Vec3() : ReadVector<Vec3>(words);
    // The file gives the bone's place in the mesh's space; a bind pose goes the other way, hence
    // the inverse. Its position in the list is the bone's number.
    mesh.bindPoses.push_back(glm::inverse(Compose(position, FromEuler(angles), Vec3(1))));
  }

  void ReadDelta(Words& words) {
    if (mesh.blendShapes.empty()) throw std::runtime_error("no shape has begun");
    // The braces matter: they evaluate from left to right, so the vertex is read before its
    // offset. Function arguments would have no such order.
    BlendShape::Delta delta{words.Number<uint32_t>(), ReadVector<Vec3>(words)};
    if (!words.AtEnd()) delta.normal = ReadVector<Vec3>(words);
    mesh.blendShapes.back().deltas.push_back(delta);
  }

  MeshData mesh;
  std::optional<Vec3> normal;
  std::optional<Color32> color;
  std::optional<SkinWeights> weights;
  size_t verticesBeforeFace = 0;
};

}  // namespace

MeshData MeshData::Parse(std::string_view text) {
  MeshFileReader reader;
  Words::ForEachLine(text, [&reader](std::string_view line) { reader.ReadLine(Words(line)); });
  return reader.Finish();
}

}  // namespace Qel
