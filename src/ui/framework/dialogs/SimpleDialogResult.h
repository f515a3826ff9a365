#pragma once

namespace Qel {

// Which button has closed a simple dialog. The back key counts as Close.
enum class SimpleDialogResult : int { OK, Cancel, Close };

}  // namespace Qel
