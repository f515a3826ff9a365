#pragma once

namespace Qel {

// How a change is spread over its time. In starts slowly, Out ends slowly; Back, Elastic and Bounce overshoot.
enum class Ease { Linear, In, Out, InOut, InCubic, OutCubic, InBack, OutBack, OutElastic, OutBounce };

// Exactly 0 at 0, and 1 at 1.
float Eased(Ease ease, float factor);

}  // namespace Qel
