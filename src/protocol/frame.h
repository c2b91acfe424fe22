#pragma once

#include <cstddef>
#include <string_view>

#include "protocol/net_packet.h"

// How messages follow each other on a connection, in both directions: the size of the whole frame and the number of
// the message, two signed bytes each, then the body.
struct kv_Frame {
  static constexpr std::size_t HEADER_SIZE = 4, MAX_SIZE = 32767;

  enum State {
    Whole,
    Incomplete,  // more bytes must come
    Broken       // a size that cannot be: nothing behind it can be found
  };
  State state;
  int number = 0;
  std::string_view body;  // in the bytes that it was taken from
};

// Only a whole frame is taken off the bytes.
kv_Frame kv_TakeFrame(std::string_view& bytes);

// False, and nothing is appended, when the message is too long for a frame.
[[nodiscard]] bool kv_AppendFrame(kv_ByteWriter& out, kv_MessageView message);
