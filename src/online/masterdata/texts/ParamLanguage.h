#pragma once

namespace Qel {

// In lower case, a name ends the names of the text catalogues: "TextGang_cn_s".
enum class ParamLanguage : int { JP, US, KR, CN_S, CN_T };

}  // namespace Qel
