/*
 * Stands in for a graphics driver without drawing anything. Creating a resource hands out a new id
 * and raises `resources`, deleting lowers it again, and uploads, state changes and draws add to
 * the other counters. Nothing checks the ids or keeps the data passed in, so the counters are the
 * only result to look at.
 */
#pragma once

#include "engine/gpu/Device.h"

namespace Qel {

// A device that only counts, for tests and benchmarks: `Gpu::I()->SetDevice(std::make_unique<CountingDevice>())`.
class CountingDevice : public Device {
 public:
  ResourceId CreateTexture(const TextureDescription&) override { return Create(); }
  void WriteTexture(ResourceId, int, int, ByteView pixels) override { Upload(pixels.size()); }
  // One pixel, whatever size the texture was created with.
  Image ReadTexture(ResourceId) override { return Image::Filled({1, 1}, {}); }
  void CopyTexture(ResourceId, ResourceId) override { ++calls; }
  ResourceId CreateGeometry(std::span<const VertexLayout>) override { return Create(); }
  void WriteVertices(ResourceId, size_t, ByteView vertices) override { Upload(vertices.size()); }
  void WriteIndices(ResourceId, ByteView indices, IndexFormat) override { Upload(indices.size()); }
  ResourceId CreateProgram(const std::string&, const std::string&) override { return Create(); }
  // Zero is a valid location; a negative one would mean that the program doesn't use the uniform.
  int FindUniform(ResourceId, const std::string&) override { return 0; }
  // All kinds share one counter, as they do in Create.
  void Delete(ResourceKind, ResourceId) override { --resources; }

  void SetTarget(ResourceId, ResourceId) override { ++calls; }
  void SetScissor(const std::optional<Rect>&) override { ++calls; }
  void Clear(const std::optional<Color>&, bool) override { ++calls; }
  void SetState(const RenderState&) override { ++calls; }
  void UseProgram(ResourceId) override { ++calls; }
  void SetUniform(int, UniformType, std::span<const float>) override { ++calls; }
  void BindTexture(int, ResourceId) override { ++calls; }
  void SetBones(std::span<const Vec4>) override { ++calls; }
  void Draw(ResourceId, IndexRange, std::span<const Mat4> models) override {
    // A draw counts twice: here among all calls, and below on its own.
    ++calls;
    ++drawCalls;
    instances += models.size();
  }

  void CopyToWindow(ResourceId) override { ++calls; }
  void EndFrame() override { ++calls; }
  bool IsLost() override { return false; }

  size_t calls = 0;
  size_t drawCalls = 0;
  size_t instances = 0;
  size_t uploadedBytes = 0;
  size_t resources = 0;  // that exist now

 private:
  ResourceId Create() {
    ++resources;
    // Incremented first, so the first id is 1 and none is 0, which stands for no resource.
    return ++lastId;
  }
  void Upload(size_t bytes) {
    ++calls;
    uploadedBytes += bytes;
  }

  ResourceId lastId = 0;
};

}  // namespace Qel
