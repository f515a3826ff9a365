#pragma once

namespace Qel {

class FieldVisitor;

// Limits on what every camera draws, whatever a scene's lights and features ask for. The defaults limit nothing.
struct RenderQuality {
  // The limits in effect. The quality level sets them.
  static RenderQuality& Current();

  void Fields(FieldVisitor& f);

  float maxShadowDistance = 1000;  // 0 draws no shadow map
  int maxShadowResolution = 4096;
  bool softShadows = true;
  bool inkLines = true;
  bool extraGeometryPasses = true;  // features may draw things a second time for looks alone
};

}  // namespace Qel
