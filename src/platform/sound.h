#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "objects/call.h"
#include "objects/ref.h"

// Sounds from MP3 data, decoded once and played any number of times at once. Without a sound card all goes on in
// silence.
namespace platform {

struct Samples {
  int rate = 0;                           // 0: nothing could be decoded
  std::vector<std::int16_t> left, right;  // one channel alone is in the left
  int lengthMs() const { return rate ? int(std::int64_t(left.size()) * 1000 / rate) : 0; }
};
Samples decodeMp3(std::string_view bytes);  // on any thread

// Samples in the hands of the sound device. Copying them there takes time, so do it on a worker as well.
struct SoundDevice;
struct SoundBuffers {
  explicit SoundBuffers(const Samples& samples);
  ~SoundBuffers();
  SoundBuffers(const SoundBuffers&) = delete;
  SoundBuffers& operator=(const SoundBuffers&) = delete;

  std::shared_ptr<SoundDevice> device;
  std::array<unsigned, 2> ears{};  // left and right
  int lengthMs;
};

class Sound final : public kv_IBase {
 public:
  // Whoever plays what it held before falls silent.
  void load(std::shared_ptr<SoundBuffers> buffers);
  void dispose() override;
  int lengthMs() const { return m_buffers ? m_buffers->lengthMs : 0; }

 private:
  friend class SoundChannel;
  ~Sound() override { load(nullptr); }
  std::shared_ptr<SoundBuffers> m_buffers;
};

// One playing of a sound. It goes on when nobody holds it.
class SoundChannel final : public kv_IBase, public kv_Blocks::Pooled {
 public:
  struct Options {
    double startMs = 0;
    bool loop = false;
    double volume = 1, pan = 0;
  };
  // Null for an empty sound, when no channel is free, and for a start beyond the end, unless it loops. The end is told
  // later, unless stop() comes first; of a loop, which has no gap, the end of each lap.
  static kv_Ref<SoundChannel> play(const kv_Ref<Sound>& sound, const Options& options, kv_Call<> ended = nullptr);

  void stop();
  bool isPlaying() const { return bool(m_sound); }
  double positionMs() const;

  double volume() const { return m_volume; }  // 0 to 1
  void setVolume(double volume);
  double pan() const { return m_pan; }  // -1 is left, 1 right
  void setPan(double pan);

 private:
  friend struct SoundDevice;
  friend class Sound;
  friend class SoundBatch;
  void changed();
  void send();
  void look();

  kv_Ref<Sound> m_sound;  // while it plays
  SoundDevice* m_device = nullptr;
  kv_Call<> m_ended;
  std::array<unsigned, 2> m_sources{};
  std::array<float, 2> m_gains{-1, -1};  // as the device has them
  double m_volume = 1, m_pan = 0;
  double m_seenAtMs = 0;  // its position at the last look
  bool m_loops = false, m_hasBegun = false, m_isInBatch = false;
};

// The device plays on a thread of its own, and would let every step of a calculation be heard. While a batch lives,
// starts, volumes and pans wait; when the last one ends, the device gets what is different by then.
class SoundBatch {
 public:
  SoundBatch();
  ~SoundBatch();
  SoundBatch(const SoundBatch&) = delete;
  SoundBatch& operator=(const SoundBatch&) = delete;
};

void setSoundVolume(double volume);  // of all together

// For tests: sounds loaded while one lives are not heard but written down, and time passes for them only by what is
// taken.
class SoundRecorder {
 public:
  explicit SoundRecorder(int rate);
  ~SoundRecorder();
  SoundRecorder(const SoundRecorder&) = delete;
  SoundRecorder& operator=(const SoundRecorder&) = delete;

  std::vector<std::int16_t> take(int frames);  // left, right, left, …

 private:
  std::shared_ptr<SoundDevice> m_device;
};

}  // namespace platform
