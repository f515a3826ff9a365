#pragma once

#include <array>
#include <atomic>

namespace Qel::Detail {

// A triple buffer that passes the newest T from one thread to another. Neither thread ever waits: each has one of three
// copies, and swaps it with the spare one.
template <class T>
class Mailbox {
 public:
  // For the sending thread. It replaces a value that has not been fetched yet.
  void Post(const T& letter) {
    copies[sending] = letter;
    sending = between.exchange(sending | Unread) & ~Unread;
  }

  // For the receiving thread: whether Received() has become a newer one.
  bool Fetch() {
    if (!(between.load() & Unread)) return false;
    received = between.exchange(received) & ~Unread;
    return true;
  }
  const T& Received() const { return copies[received]; }

 private:
  static constexpr unsigned Unread = 4;

  std::array<T, 3> copies{};
  unsigned sending = 0;
  std::atomic<unsigned> between = 1;
  unsigned received = 2;
};

}  // namespace Qel::Detail
