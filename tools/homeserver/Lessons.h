#pragma once

#include "tools/homeserver/Handlers.h"

namespace Qel::Serving {

// Returns false if the caller had cleared this lesson of the tutorial before.
bool ClearLesson(Call& call, int id);

}  // namespace Qel::Serving
