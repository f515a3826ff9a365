/*
 * Stores item lengths and sums their starts lazily; a change at an index keeps the starts up to
 * that index, which depend only on earlier lengths.
 */
#include "engine/ui/scroll/RowSizes.h"

#include <algorithm>

namespace Qel {

void RowSizes::Insert(int index, const std::vector<float>& added) {
  lengths.insert(lengths.begin() + index, added.begin(), added.end());
  ForgetStartsAfter(index);
}

void RowSizes::Remove(int index, int count) {
  lengths.erase(lengths.begin() + index, lengths.begin() + index + count);
  ForgetStartsAfter(index);
}

void RowSizes::SetLength(int index, float length) {
  lengths[index] = length;
  ForgetStartsAfter(index);
}

double RowSizes::StartOf(int index) const {
  while (starts.size() <= static_cast<size_t>(index)) starts.push_back(starts.back() + lengths[starts.size() - 1]);
  return starts[index];
}

int RowSizes::IndexAt(double distance) const {
  StartOf(Count());
  // Lengths 10, 20 and 30 give starts 0, 10, 30 and 60: distance 10 finds item 1, and 60 is
  // clamped to item 2.
  return std::clamp(static_cast<int>(std::ranges::upper_bound(starts, distance) - starts.begin()) - 1, 0, Count() - 1);
}

}  // namespace Qel
