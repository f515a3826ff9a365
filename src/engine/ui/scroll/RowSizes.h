#pragma once

#include <vector>

namespace Qel {

// The length of each item of a list, with its gap, and where each starts. Starts are summed up when they are asked for.
class RowSizes {
 public:
  int Count() const { return static_cast<int>(lengths.size()); }
  void Insert(int index, const std::vector<float>& added);
  void Remove(int index, int count);

  float LengthOf(int index) const { return lengths[index]; }
  void SetLength(int index, float length);
  // Count() gives the end of the last.
  double StartOf(int index) const;
  // The item at this distance from the start of the first, or the nearest. There is at least one.
  int IndexAt(double distance) const;

 private:
  void ForgetStartsAfter(int index) { starts.resize(std::min(starts.size(), static_cast<size_t>(index) + 1)); }

  std::vector<float> lengths;
  mutable std::vector<double> starts{0};
};

}  // namespace Qel
