#pragma once

namespace Qel {

// The lower-case name is the suffix of a text catalogue's name: "TextGang_cn_s".
enum class ParamLanguage : int { JP, US, KR, CN_S, CN_T };

}  // namespace Qel
