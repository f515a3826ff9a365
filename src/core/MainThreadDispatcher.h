#pragma once

#include "core/Singleton.h"

namespace Qel {

// A component that is created on first use. It runs routines that have no other owner.
class MainThreadDispatcher : public CreatableSingleton<MainThreadDispatcher> {};

}  // namespace Qel
