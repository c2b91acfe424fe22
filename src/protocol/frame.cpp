/*
 * Cuts single messages off a stream of bytes and appends them in the same form.
 */
#include "protocol/frame.h"

#include "base/bytes.h"

kv_Frame kv_TakeFrame(std::string_view& bytes) {
  kv_ByteReader in(bytes);
  const int size = in.i16(), number = in.i16();
  if (!in.ok()) return {kv_Frame::Incomplete};
  if (size < int(kv_Frame::HEADER_SIZE)) return {kv_Frame::Broken};
  // The size counts the header too: 10 leaves a body of 6, and 4 an empty one.
  const std::string_view body = in.bytes(std::size_t(size) - kv_Frame::HEADER_SIZE);
  if (!in.ok()) return {kv_Frame::Incomplete};
  bytes.remove_prefix(in.position());
  return {kv_Frame::Whole, number, body};
}

bool kv_AppendFrame(kv_ByteWriter& out, kv_MessageView message) {
  const std::size_t start = out.bytes.size();
  out.u16(0);
  out.u16(std::uint16_t(message.GetID()));
  message.Write(out);
  const std::size_t size = out.bytes.size() - start;
  if (size > kv_Frame::MAX_SIZE) {
    out.bytes.resize(start);
    return false;
  }
  // Low byte first: a body of 300 makes 304, stored as 0x30, 0x01.
  out.bytes[start] = char(size & 0xFF);
  out.bytes[start + 1] = char(size >> 8);
  return true;
}
