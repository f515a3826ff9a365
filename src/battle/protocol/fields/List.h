#pragma once

#include "engine/base/Recycled.h"

namespace Qel::Packet {

// A RecycledVector that is cheap to assign when the source is empty, as most lists of most records are. A record is
// assigned whenever a shared one is edited.
template <class Element>
class List : public RecycledVector<Element> {
 public:
  using RecycledVector<Element>::RecycledVector;

  List() = default;
  List(const std::vector<Element>& elements) : RecycledVector<Element>(elements.begin(), elements.end()) {}
  List(const List&) = default;
  List(List&&) = default;
  List& operator=(List&&) = default;
  [[gnu::always_inline]] List& operator=(const List& other) {
    if (other.empty()) {
      this->clear();
    } else {
      RecycledVector<Element>::operator=(other);
    }
    return *this;
  }

  operator std::vector<Element>() const { return {this->begin(), this->end()}; }
};

}  // namespace Qel::Packet
