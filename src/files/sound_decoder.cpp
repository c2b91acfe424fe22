/*
 * Decodes a whole MP3 at once and takes a length of zero for failure.
 */
#include "files/sound_decoder.h"

std::optional<platform::Samples> kv_DecodeSound(std::string_view file, std::string& message) {
  platform::Samples samples = platform::decodeMp3(file);
  if (samples.lengthMs() > 0) return samples;
  message = file.empty() ? "the file is empty" : "invalid sound data";
  return std::nullopt;
}
