#pragma once

#include "core/Singleton.h"

namespace Qel {

// A component that is always there when asked for: a host for routines that belong to nobody.
class MainThreadDispatcher : public CreatableSingleton<MainThreadDispatcher> {};

}  // namespace Qel
