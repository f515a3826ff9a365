#include "app/states/StateLogin.h"

#include "engine/base/Log.h"

namespace Qel {

void StateLogin::OnStart() { Log::Info("the login state is reached; this build doesn't log in yet"); }

}  // namespace Qel
