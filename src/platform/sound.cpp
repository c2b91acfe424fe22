/*
 * Decodes MP3 data and plays it through OpenAL, or lets it pass in silence where there is no sound
 * card. Samples are copied into SoundBuffers, a Sound holds these, and each playing is a
 * SoundChannel with two sources. Changes of volume and pan, and the start itself, go through
 * changed() and send(), at once or at the end of a batch. A timer of the device looks at the
 * playing channels to find out which have ended. OpenAL calls go to the context that is current,
 * so use() must come before them.
 */
#include "platform/sound.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <mpg123.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdlib>
#include <mutex>

#include "platform/clock.h"
#include "platform/loop.h"
#include "platform/sound_switch.h"

namespace platform {

namespace {

// Of a sound. Nothing in a game is as long, but silence takes hardly any room in a file.
constexpr int MOST_SECONDS = 10 * 60;

// The batches that are alive, counted because they can be nested, and the channels that wait for
// the last of them to end.
struct Batch {
  int depth = 0;
  std::vector<kv_Ref<SoundChannel>> channels;
};
Batch& batch = *new Batch;

// If the query fails, the state keeps its first value, and the source counts as stopped. One that
// was never started is in another state and does not.
bool hasStopped(ALuint source) {
  ALint state = AL_STOPPED;
  alGetSourcei(source, AL_SOURCE_STATE, &state);
  return state == AL_STOPPED;
}

// Atomic, because decodeMp3() reads it on any thread.
std::atomic<int> recorders;

// Frames are only counted, and a thousand values a second are enough.
Samples silenceAsLongAs(mpg123_handle* decoder) {
  double frames = 0;
  // The call that fails is counted too, and is taken off again below.
  for (int result = MPG123_OK; result == MPG123_OK || result == MPG123_NEW_FORMAT; ++frames)
    result = mpg123_framebyframe_next(decoder);
  long rate = 0;
  int channels = 0, encoding = 0;
  if (--frames < 1 || mpg123_getformat(decoder, &rate, &channels, &encoding) != MPG123_OK || rate <= 0) return {};
  // The decoder gives a negative length when it knows none; then the frames are multiplied by
  // their size. 100 frames of 1152 at 44100 Hz make 2612 ms, and so 2612 zeros at 1000 Hz.
  const double length = std::max(double(mpg123_length(decoder)), 0.0);
  const double ms = (length ? length : frames * mpg123_spf(decoder)) * 1000 / rate;
  return {1000, std::vector<std::int16_t>(std::size_t(std::min(ms, MOST_SECONDS * 1000.0))), {}};
}

float gainOf(double volume) { return volume > 0 ? float(std::min(volume, 1.0)) : 0; }  // 0 for not-a-number

}  // namespace

Samples decodeMp3(std::string_view bytes) {
  const std::unique_ptr<mpg123_handle, decltype(&mpg123_delete)> decoder(mpg123_new(nullptr, nullptr), mpg123_delete);
  mpg123_param(decoder.get(), MPG123_ADD_FLAGS, MPG123_QUIET, 0);
  if (!decoder || mpg123_open_feed(decoder.get()) != MPG123_OK) return {};
  // Clears the list of formats and then allows 16-bit output only, since the blocks below are read
  // as such values.
  mpg123_format_none(decoder.get());
  for (const long rate : {8000, 11025, 12000, 16000, 22050, 24000, 32000, 44100, 48000})
    mpg123_format(decoder.get(), rate, MPG123_MONO | MPG123_STEREO, MPG123_ENC_SIGNED_16);
  mpg123_feed(decoder.get(), reinterpret_cast<const unsigned char*>(bytes.data()), bytes.size());

  if (!soundsAreHeard && !recorders) return silenceAsLongAs(decoder.get());

  Samples samples;
  int channels = 0;
  // The length is checked before each block, so a sound can exceed the limit by a part of a block.
  for (std::int16_t block[8192]; samples.lengthMs() < MOST_SECONDS * 1000;) {
    std::size_t size = 0;
    const int result = mpg123_read(decoder.get(), reinterpret_cast<unsigned char*>(block), sizeof(block), &size);
    const std::size_t values = size / sizeof(block[0]);
    // Until the decoder has told its format there are 0 channels and nothing is stored. From
    // stereo values 1, 2, 3, 4 the left gets 1, 3 and the right 2, 4.
    if (channels == 1) samples.left.insert(samples.left.end(), block, block + values);
    for (std::size_t i = 0; channels == 2 && i + 2 <= values; i += 2)
      samples.left.push_back(block[i]), samples.right.push_back(block[i + 1]);
    if (result == MPG123_NEW_FORMAT) {
      long rate = 0;
      int encoding = 0;
      if (samples.rate) break;  // a stream that changes is cut there
      mpg123_getformat(decoder.get(), &rate, &channels, &encoding);
      samples.rate = int(rate);
    } else if (result != MPG123_OK) {
      // The end of the data arrives here like an error does; what was decoded so far is kept.
      break;
    }
  }
  return samples;
}

// Each channel is a pair of sources, hard to the left and to the right: so stereo sounds can be panned as well, and the
// gains are exactly those that were asked for.
struct SoundDevice {
  ALCdevice* device;
  ALCcontext* context = nullptr;
  // These references keep a channel alive when nobody else holds it.
  std::vector<kv_Ref<SoundChannel>> playing;
  Timer watch{20};
  const bool isSilent = false;   // without a sound card its sounds pass unheard,
  std::int64_t passedUntil = 0;  // until now up to this time

  // Kept between calls, so that its memory can be used again.
  std::vector<std::int16_t> unheard;

  const bool isForTestClock = false, isRecorder = false;

  SoundDevice()
      : device(TestClock::exists() ? nullptr : alcOpenDevice(nullptr)),
        isSilent(!device),
        isForTestClock(TestClock::exists()) {
    if (device) start(nullptr);
    else openRecording(SILENT_RATE);
    // Lets go of the current device before the process ends. What current() returns is never
    // destroyed, so its mutex can still be locked then.
    std::atexit([] { replace(nullptr); });
  }
  explicit SoundDevice(int recordingRate) : isRecorder(true) { openRecording(recordingRate); }
  // A context must not be current when it is destroyed, and has to go before its device.
  ~SoundDevice() {
    alcMakeContextCurrent(nullptr);
    if (context) alcDestroyContext(context);
    if (device) alcCloseDevice(device);
  }
  SoundDevice(const SoundDevice&) = delete;
  SoundDevice& operator=(const SoundDevice&) = delete;

  static std::shared_ptr<SoundDevice> open() {
    const std::lock_guard lock(current().mutex);
    auto& device = current().device;
    // A device made with a test clock does not fit without one, nor the other way round. A
    // recorder's device stays in either case. Buffers that hold the old device keep it alive.
    if (device && !device->isRecorder && device->isForTestClock != TestClock::exists()) device = nullptr;
    if (!device) device = std::make_shared<SoundDevice>();
    return device;
  }
  static void replace(std::shared_ptr<SoundDevice> device) {
    const std::lock_guard lock(current().mutex);
    // The old device leaves with the parameter, when the lock has already been released.
    std::swap(current().device, device);
  }
  // The volume is also kept for devices opened later, which take it in start().
  static void setVolume(float volume) {
    const std::lock_guard lock(current().mutex);
    current().volume = volume;
    if (current().device && current().device->use()) alListenerf(AL_GAIN, volume);
  }
  bool use() const { return context && alcMakeContextCurrent(context); }

  void begin(const kv_Ref<SoundChannel>& channel) {
    // Otherwise the time in which nothing played would count as passed.
    if (playing.empty()) passedUntil = nowMs();
    if (!watch.onTimer)  // a worker may have opened the device, and calls are made on the main thread only
      watch.onTimer = [this] {
        if (isSilent) passSilently();
        // A copy, because look() can stop a channel and so remove it from the list during the
        // loop.
        const std::vector<kv_Ref<SoundChannel>, kv_Blocks::Allocator<kv_Ref<SoundChannel>>> all(playing.begin(),
                                                                                                playing.end());
        for (const auto& channel : all) channel->look();
      };
    playing.push_back(channel);
    watch.start();
  }
  void end(const SoundChannel& channel) {
    std::erase_if(playing, [&](const auto& other) { return other.get() == &channel; });
    if (playing.empty()) watch.stop();
  }

  std::vector<std::int16_t> record(int frames) {
    std::vector<std::int16_t> samples;
    record(frames, samples);
    return samples;
  }

 private:
  static constexpr int SILENT_RATE = 8000;

  struct Current {
    std::mutex mutex;  // workers open the device, too
    std::shared_ptr<SoundDevice> device;
    float volume = 1;
  };
  static Current& current() {
    static Current& current = *new Current;
    return current;
  }

  // A loopback device renders only when it is asked to, so record() decides how far its sounds
  // advance.
  void openRecording(int rate) {
    const ALCint format[] = {ALC_FORMAT_CHANNELS_SOFT,
                             ALC_STEREO_SOFT,
                             ALC_FORMAT_TYPE_SOFT,
                             ALC_SHORT_SOFT,
                             ALC_FREQUENCY,
                             rate,
                             ALC_HRTF_SOFT,
                             ALC_FALSE,
                             0};
    const auto open = LPALCLOOPBACKOPENDEVICESOFT(alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
    device = open(nullptr);
    start(format);
  }
  void start(const ALCint* attributes) {
    context = alcCreateContext(device, attributes);
    if (!use()) return;
    // Distance plays no part in the gain: the positions only choose the ear.
    alDistanceModel(AL_NONE);
    alListenerf(AL_GAIN, current().volume);
  }
  void record(int frames, std::vector<std::int16_t>& samples) {
    static const auto render = LPALCRENDERSAMPLESSOFT(alcGetProcAddress(nullptr, "alcRenderSamplesSOFT"));
    samples.resize(std::size_t(frames) * 2);
    render(device, samples.data(), frames);
  }
  void passSilently() {
    // A clock set back counts as no time, and a long pause as one second at most. 20 ms become 160
    // frames.
    const std::int64_t passed = std::clamp<std::int64_t>(nowMs() - std::exchange(passedUntil, nowMs()), 0, 1000);
    record(int(passed) * SILENT_RATE / 1000, unheard);
  }
};

// Without samples or a usable context the buffers stay 0, which the destructor takes as nothing to
// delete.
SoundBuffers::SoundBuffers(const Samples& samples) : device(SoundDevice::open()), lengthMs(samples.lengthMs()) {
  if (samples.left.empty() || !device->use()) return;
  alGenBuffers(2, ears.data());
  // Each ear gets a mono buffer, since OpenAL places only mono sounds in space.
  const auto fill = [&](ALuint buffer, const std::vector<std::int16_t>& ear) {
    alBufferData(buffer, AL_FORMAT_MONO16, ear.data(), ALsizei(ear.size() * sizeof(ear[0])), samples.rate);
  };
  fill(ears[0], samples.left);
  fill(ears[1], samples.right.empty() ? samples.left : samples.right);
}

SoundBuffers::~SoundBuffers() {
  if (ears[0] && device->use()) alDeleteBuffers(2, ears.data());
}

void Sound::load(std::shared_ptr<SoundBuffers> buffers) {
  // Comes before the old buffers are released, as OpenAL does not delete a buffer that a source
  // still uses. The list is copied because stop() shortens it.
  if (m_buffers)
    for (const auto& channel : std::vector(m_buffers->device->playing))
      if (channel->m_sound.get() == this) channel->stop();
  m_buffers = std::move(buffers);
}

void Sound::dispose() {
  load(nullptr);
  kv_IBase::dispose();
}

kv_Ref<SoundChannel> SoundChannel::play(const kv_Ref<Sound>& sound, const Options& options, kv_Call<> ended) {
  const SoundBuffers* buffers = sound ? sound->m_buffers.get() : nullptr;
  if (!buffers || buffers->lengthMs <= 0 || !buffers->device->use()) return nullptr;
  double startMs = std::isfinite(options.startMs) ? std::max(options.startMs, 0.0) : 0;
  // A loop started at 2500 ms in a sound of 1000 ms begins at 500 ms.
  if (options.loop) startMs = std::fmod(startMs, buffers->lengthMs);
  if (startMs >= buffers->lengthMs) return nullptr;
  auto channel = kv_Make<SoundChannel>();
  // Clears an older error, so that the check below is about the new sources alone.
  alGetError();
  alGenSources(2, channel->m_sources.data());
  if (alGetError() != AL_NO_ERROR) return nullptr;
  channel->m_sound = sound;
  // Not owned: the sound holds the buffers, and they hold the device.
  channel->m_device = buffers->device.get();
  channel->m_ended = std::move(ended);
  channel->m_volume = options.volume;
  channel->m_pan = options.pan;
  channel->m_loops = options.loop;
  channel->m_seenAtMs = startMs;
  for (int ear = 0; ear < 2; ++ear) {
    const ALuint source = channel->m_sources[std::size_t(ear)];
    alSourcei(source, AL_BUFFER, ALint(buffers->ears[std::size_t(ear)]));
    alSourcei(source, AL_LOOPING, options.loop);
    alSource3f(source, AL_POSITION, ear == 0 ? -1.f : 1.f, 0, 0);
    alSourcef(source, AL_SEC_OFFSET, float(startMs / 1000));
  }
  // The gains start at -1, which no volume gives, so the first send() sets both and starts the
  // sources.
  channel->changed();
  buffers->device->begin(channel);
  return channel;
}

// A second call does nothing. The device's list may hold the last reference to this channel, so
// end() comes last and no member is touched after it.
void SoundChannel::stop() {
  if (!m_sound) return;
  const auto sound = std::exchange(m_sound, nullptr);  // and with it the device, until the end
  m_ended = nullptr;
  if (m_device->use()) alDeleteSources(2, m_sources.data());
  m_device->end(*this);
}

double SoundChannel::positionMs() const {
  if (!m_sound || !m_device->use()) return 0;
  if (!m_hasBegun) return m_seenAtMs;
  float seconds = 0;
  alGetSourcef(m_sources[0], AL_SEC_OFFSET, &seconds);
  // A stopped source reports 0, but the sound has been played to its end.
  return hasStopped(m_sources[0]) ? m_sound->lengthMs() : double(seconds) * 1000;
}

void SoundChannel::setVolume(double volume) {
  if (std::exchange(m_volume, volume) != volume) changed();
}

void SoundChannel::setPan(double pan) {
  if (std::exchange(m_pan, pan) != pan) changed();
}

void SoundChannel::changed() {
  if (batch.depth == 0) return send();
  // The flag puts a channel on the list once, however often it changes.
  if (!std::exchange(m_isInBatch, true)) batch.channels.push_back(this);
}

void SoundChannel::send() {
  m_isInBatch = false;
  // Pan only lowers the far side: volume 0.8 and pan 0.5 give 0.4 on the left and 0.8 on the
  // right.
  const std::array gains{gainOf(m_volume * std::min(1 - m_pan, 1.0)), gainOf(m_volume * std::min(1 + m_pan, 1.0))};
  // A channel stopped during a batch has no sound any more and is never started.
  if (!m_sound || gains == m_gains || !m_device->use()) return;
  for (std::size_t ear = 0; ear < 2; ++ear)
    if (std::exchange(m_gains[ear], gains[ear]) != gains[ear]) alSourcef(m_sources[ear], AL_GAIN, gains[ear]);
  // Gains are set before the start, and one call starts both sources, so that the ears stay
  // together.
  if (!std::exchange(m_hasBegun, true)) alSourcePlayv(2, m_sources.data());
}

// The device tells nothing by itself. A loop that stands further back than before has come round.
void SoundChannel::look() {
  constexpr double ROUNDING_MS = 1;
  if (!m_sound || !m_hasBegun) return;
  // Copied, because stop() clears it.
  const auto ended = m_ended;
  if (!m_device->use() || hasStopped(m_sources[0])) {
    stop();
  } else {
    const double before = std::exchange(m_seenAtMs, positionMs());
    // A loop seen at 980 ms and now at 15 ms has begun a new lap; a step back of less than 1 ms is
    // taken for rounding.
    if (!m_loops || m_seenAtMs > before - ROUNDING_MS) return;
  }
  guarded([&] { ended(); });
}

SoundBatch::SoundBatch() { ++batch.depth; }

SoundBatch::~SoundBatch() {
  if (--batch.depth > 0) return;
  for (const auto& channel : batch.channels) channel->send();
  batch.channels.clear();
}

void setSoundVolume(double volume) { SoundDevice::setVolume(gainOf(volume)); }

// From here on open() returns this device, so new buffers go to it, while older ones stay with
// theirs. The count makes decodeMp3() decode in full even when sounds are switched off.
SoundRecorder::SoundRecorder(int rate) : m_device(std::make_shared<SoundDevice>(rate)) {
  SoundDevice::replace(m_device);
  ++recorders;
}

SoundRecorder::~SoundRecorder() {
  --recorders;
  // The device holds its channels, and they hold the device through sound and buffers; stopping
  // them breaks this circle.
  for (const auto& channel : std::vector(m_device->playing)) channel->stop();
  SoundDevice::replace(nullptr);
}

std::vector<std::int16_t> SoundRecorder::take(int frames) { return m_device->record(frames); }

}  // namespace platform
