/*
 * Looks up texts by type and key, and fills in their arguments.
 */
#include "masterdata/texts/Texts.h"

#include "engine/base/EnumName.h"
#include "engine/base/Log.h"
#include "masterdata/texts/ParamTextCatalog.h"

namespace Qel {

const std::string& TextOf(TextType type, int32_t key) {
  // Static, because the returned reference has to outlive the call.
  static const std::string none;
  const std::string* text = ParamTextCatalog::I()->FindText(type, key);
  return text ? *text : none;
}

std::string FormatText(TextType type, int32_t key, FormatArguments arguments) {
  try {
    return FormatWith(TextOf(type, key), arguments);
  } catch (const FormatError& error) {
    // A text that can't be formatted becomes an empty string; for TextUICommon this isn't logged.
    if (type != TextType::TextUICommon) Log::Error("text format error.: [{}] {}", NameOf(type), error.what());
    return {};
  }
}

}  // namespace Qel
