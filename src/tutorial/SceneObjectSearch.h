#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel::SceneObjectSearch {

// Finds an object by a path whose segments may hold the wildcards * and ?, and an index among their matches:
// "Deck/*/Card?[2]". The first segment is any active object, or a root if the query begins with "/". The later ones
// are children, active or not. A name ends at a blank.
Ref<SceneObject> FindObject(std::string_view query);

}  // namespace Qel::SceneObjectSearch
