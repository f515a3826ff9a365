/*
 * Takes in a table's new rows and guards against use before there are any.
 */
#include "masterdata/ParamBase.h"

#include <utility>

#include "engine/base/Log.h"
#include "engine/frame/Time.h"

namespace Qel {
ParamBase::ParamBase(std::string name, std::string localFileName)
    : name(std::move(name)), localFileName(std::move(localFileName)) {}

// The digest and `hasRows` change only after ReplaceRows succeeds. A failure is logged and reaches
// the caller as a ParamException.
void ParamBase::Accept(ByteView store) {
  try {
    digest = ReplaceRows(store);
  } catch (const std::exception& error) {
    Log::Warning("{} is refused: {}", name, error.what());
    throw ParamException::Parse(name, error.what());
  }
  hasRows = true;
  OnResetItems();
}

// Doesn't throw while a load is still under way.
void ParamBase::RequireRows() const {
  if (!hasRows && loading.IsDone()) throw ParamException::NotLoad(name);
}

}  // namespace Qel
