/*
 * Keeps a registry of bakers, found by the end of the source path, and derives the path of the
 * baked asset.
 */
#include "engine/assets/Baker.h"

#include <algorithm>

namespace Qel {
namespace {

std::vector<const Baker*>& Bakers() {
  static std::vector<const Baker*> bakers;
  return bakers;
}

}  // namespace

Baker::Baker(std::string_view from, std::string_view to, Bake bake) : from(from), to(to), bake(std::move(bake)) {
  if (For(from)) throw std::logic_error("two bakers for " + this->from);
  Bakers().push_back(this);
}

Baker::~Baker() { std::erase(Bakers(), this); }

const Baker* Baker::For(std::string_view sourcePath) {
  const auto found = std::ranges::find_if(Bakers(), [&](auto* baker) { return sourcePath.ends_with(baker->from); });
  return found == Bakers().end() ? nullptr : *found;
}

// The path must end in from, which is cut off by length: with ".pathsource" and ".paths",
// "maps/a.pathsource" becomes "maps/a.paths".
std::string Baker::AssetPath(std::string_view sourcePath) const {
  return std::string(sourcePath.substr(0, sourcePath.size() - from.size())) + to;
}

}  // namespace Qel
