#include <lame/lame.h>

#include <memory>
#include <mutex>
#include <stdexcept>

#include "forge/sounds/synthesizer.h"

namespace {

using Encoder = std::unique_ptr<lame_global_flags, decltype(&lame_close)>;

Encoder encoderFor(int rate) {
  static std::mutex tables;  // the library fills shared ones whenever an encoder is made
  const std::lock_guard lock(tables);
  Encoder encoder(lame_init(), lame_close);
  lame_set_in_samplerate(encoder.get(), rate);
  lame_set_out_samplerate(encoder.get(), rate);
  lame_set_brate(encoder.get(), 128);
  lame_set_quality(encoder.get(), 7);
  lame_set_scale(encoder.get(), 1 / 0.95f);  // at this bit rate it would lower everything by as much
  if (lame_init_params(encoder.get()) < 0) throw std::runtime_error("MP3 has no rate of " + std::to_string(rate));
  return encoder;
}

}  // namespace

std::string encodeMp3(const Recording& recording) {
  const Encoder encoder = encoderFor(recording.rate);
  const int frames = int(recording.left.size()), room = frames * 5 / 4 + 16384;
  std::string file(std::size_t(room), '\0');
  auto* bytes = reinterpret_cast<unsigned char*>(file.data());
  const int body =
      lame_encode_buffer_ieee_float(encoder.get(), recording.left.data(), recording.right.data(), frames, bytes, room);
  const int rest = body < 0 ? body : lame_encode_flush(encoder.get(), bytes + body, room - body);
  if (rest < 0) throw std::runtime_error("the MP3 encoder fails with " + std::to_string(rest));
  lame_get_lametag_frame(encoder.get(), bytes, file.size());  // over the empty frame that it left in front
  file.resize(std::size_t(body + rest));
  return file;
}
