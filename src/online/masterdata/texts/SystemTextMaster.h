#pragma once

#include <string>
#include <string_view>

#include "online/masterdata/texts/ParamLanguage.h"

namespace Qel {

enum class SystemTextId : int {
  Error,
  Retry,
  Okay,
  Cancel,
  Close,
  TX_NETWORK_URGENT_ERROR_CODE_LABEL,  // {0} is the code
  TX_NETWORK_URGENT_ERROR_MESSAGE_CONNECTING,
  TX_NETWORK_URGENT_ERROR_MESSAGE_TIMEOUT,
  TX_NETWORK_URGENT_ERROR_MESSAGE_COMMON,
  TX_NETWORK_URGENT_DIALOG_TITLE,
  TX_HOME_UNDE_MAINTENANCE_MESSAGE,
  TX_HOME_DATARESCUE_BUTTON_NAME,
};

// The few texts that must be there without a server: they tell the player that it can't be reached.
namespace SystemTextMaster {

// In the configured language.
std::string_view GetText(SystemTextId id);
std::string_view GetText(SystemTextId id, ParamLanguage language);

// Translates a message that the caller writes in Japanese. Without a translation, it is returned as it is.
std::string Translated(std::string_view japanese);

}  // namespace SystemTextMaster
}  // namespace Qel
