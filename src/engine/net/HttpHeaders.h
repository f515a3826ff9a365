#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Qel {

// The header lines of a request or an answer, in order. A name may come several times, and its case doesn't matter.
struct HttpHeaders {
  struct Line {
    std::string name;
    std::string value;
  };

  void Add(std::string name, std::string value) { lines.push_back({std::move(name), std::move(value)}); }
  void Remove(std::string_view name);
  std::vector<std::string> All(std::string_view name) const;
  // Throws NetError if a line would not stay one line on the wire.
  void CheckSendable() const;

  std::vector<Line> lines;
};

}  // namespace Qel
