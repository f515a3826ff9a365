#pragma once

#include <string>
#include <vector>

#include "engine/object/Asset.h"

namespace Qel {

class FieldVisitor;

// The buses that sources may use, and how they duck each other. A settings asset, for Mixer::Configure.
struct MixerSettings : Asset {
  // While `speaker` sounds, `yielder` is quieter by `decibels`.
  struct Ducking {
    void Fields(FieldVisitor& f);

    std::string speaker;
    std::string yielder;
    float decibels = 0;
    float attackSeconds = 0.05f;
    float releaseSeconds = 0.4f;
  };

  void Fields(FieldVisitor& f);

  std::vector<std::string> buses;
  std::vector<Ducking> duckings;
};

}  // namespace Qel
