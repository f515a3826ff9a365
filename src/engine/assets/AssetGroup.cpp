/*
 * Registers AssetGroup as a settings class, whose one field is the reference list "Assets".
 */
#include "engine/assets/AssetGroup.h"

#include "engine/assets/Settings.h"

namespace Qel {
namespace {

const RegisteredSettings<AssetGroup> registered;

}  // namespace

void AssetGroup::Fields(FieldVisitor& f) { f("Assets", assets); }

}  // namespace Qel
