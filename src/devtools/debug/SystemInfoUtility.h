#pragma once

#include <string>

namespace Qel::SystemInfoUtility {

struct DumpOptions {
  bool align = false;  // pads the labels on the left, so that the colons stand below each other
  bool includeSupportedTextureFormat = false;
};

// What is known of this build and its device: "label : value" to a line, and the device's properties by name.
std::string Dump(DumpOptions options = {});

}  // namespace Qel::SystemInfoUtility
