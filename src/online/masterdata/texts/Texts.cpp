/*
 * Reads texts from the ParamTextCatalog if there is one, and fills in patterns. FormatText builds
 * on TextOf and turns a pattern that doesn't fit into an empty string, so callers needn't catch
 * FormatError.
 */
#include "online/masterdata/texts/Texts.h"

#include "engine/base/EnumName.h"
#include "engine/base/Log.h"
#include "online/masterdata/texts/ParamTextCatalog.h"

namespace Qel {
namespace {

// TextOf returns a reference, so a miss needs a string that outlives the call.
const std::string none;

}  // namespace

const std::string& TextOf(TextType type, int32_t key) {
  ParamTextCatalog* texts = ParamTextCatalog::IfCreated().Get();
  if (!texts) return none;
  if (const std::string* text = texts->FindText(type, key)) return *text;
  texts->ReportForgotten(type);
  return none;
}

std::string FormatText(TextType type, int32_t key, FormatArguments arguments) {
  try {
    return FormatWith(TextOf(type, key), arguments);
  } catch (const FormatError& error) {
    if (type != TextType::TextUICommon) Log::Error("text format error.: [{}] {}", NameOf(type), error.what());
    return {};
  }
}

}  // namespace Qel
