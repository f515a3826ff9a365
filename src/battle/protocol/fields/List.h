#pragma once

#include <vector>

namespace Qel::Packet {

// A std::vector that is cheap to assign when the source is empty, as most lists of most records are. A record is
// assigned whenever a shared one is edited.
template <class Element>
class List : public std::vector<Element> {
 public:
  using std::vector<Element>::vector;

  List() = default;
  List(std::vector<Element> elements) : std::vector<Element>(std::move(elements)) {}
  List(const List&) = default;
  List(List&&) = default;
  List& operator=(List&&) = default;
  [[gnu::always_inline]] List& operator=(const List& other) {
    if (other.empty()) {
      this->clear();
    } else {
      std::vector<Element>::operator=(other);
    }
    return *this;
  }
};

}  // namespace Qel::Packet
