#include "tools/homeserver/MasterData.h"

namespace Qel::Serving {

// No catalogue is read yet. An empty success tells the client to keep what it holds.
Answer MasterData::Respond(const std::string&) { return {}; }

}  // namespace Qel::Serving
