/*
 * Decodes the pictures and the sound of a movie held in memory, with FFmpeg libraries that are
 * opened at run time. openMovie checks that every function was found before it makes a
 * DecodedMovie, because streams call them as soon as they are constructed. A Stream reads the
 * shared file through its own position, feeds packets to a decoder and hands out frames. Pictures
 * come one by one from a stream that lives as long as the movie, while sound() runs through a
 * second stream in one go, so neither disturbs the place of the other.
 */
#include "platform/pictures/movie.h"

#include <dlfcn.h>

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <algorithm>

namespace platform {

namespace {

// Others are never tried: some lead to further files and addresses.
constexpr char FORMATS[] = "flv,mov,mp4,matroska,webm";
// A picture of 4096 by 4096 takes 64 MB as RGBA. The limit on sound is in seconds, so the number
// of samples grows with the rate.
constexpr int MOST_PIXELS_A_SIDE = 4096, MOST_SOUND_SECONDS = 30 * 60;

// Every function of the libraries that is called here, by its own name.
struct Libraries {
// The major version comes from the headers, since structures are accessed directly here and their
// layout must match the opened library.
#define LIBRARY(name, major) void* const name = dlopen("lib" #name ".so." AV_STRINGIFY(major), RTLD_LAZY)
  LIBRARY(avutil, LIBAVUTIL_VERSION_MAJOR);
  LIBRARY(avcodec, LIBAVCODEC_VERSION_MAJOR);
  LIBRARY(avformat, LIBAVFORMAT_VERSION_MAJOR);
  LIBRARY(swresample, LIBSWRESAMPLE_VERSION_MAJOR);
  LIBRARY(swscale, LIBSWSCALE_VERSION_MAJOR);
#undef LIBRARY

  // Must stand after the handles and before the functions: members are initialized in this order,
  // and each find() below may still set it to false.
  bool isComplete = avutil && avcodec && avformat && swresample && swscale;

// The type is taken from the header's declaration, so a call through the pointer is checked like a
// direct one.
#define FUNCTION(library, name) decltype(&::name) const name = find<decltype(&::name)>(library, #name)
  FUNCTION(avutil, av_log_set_level);
  FUNCTION(avutil, av_malloc);
  FUNCTION(avutil, av_freep);
  FUNCTION(avutil, av_dict_set);
  FUNCTION(avutil, av_dict_free);
  FUNCTION(avutil, av_frame_alloc);
  FUNCTION(avutil, av_frame_free);
  FUNCTION(avutil, av_frame_unref);
  FUNCTION(avutil, av_channel_layout_default);
  FUNCTION(avcodec, av_packet_alloc);
  FUNCTION(avcodec, av_packet_free);
  FUNCTION(avcodec, av_packet_unref);
  FUNCTION(avcodec, avcodec_alloc_context3);
  FUNCTION(avcodec, avcodec_free_context);
  FUNCTION(avcodec, avcodec_parameters_to_context);
  FUNCTION(avcodec, avcodec_open2);
  FUNCTION(avcodec, avcodec_send_packet);
  FUNCTION(avcodec, avcodec_receive_frame);
  FUNCTION(avformat, avio_alloc_context);
  FUNCTION(avformat, avio_context_free);
  FUNCTION(avformat, avformat_alloc_context);
  FUNCTION(avformat, avformat_open_input);
  FUNCTION(avformat, avformat_close_input);
  FUNCTION(avformat, avformat_find_stream_info);
  FUNCTION(avformat, av_find_best_stream);
  FUNCTION(avformat, av_read_frame);
  FUNCTION(swresample, swr_alloc);
  FUNCTION(swresample, swr_free);
  FUNCTION(swresample, swr_convert_frame);
  FUNCTION(swscale, sws_getCachedContext);
  FUNCTION(swscale, sws_scale);
  FUNCTION(swscale, sws_freeContext);
#undef FUNCTION

 private:
  template <class Function>
  Function find(void* library, const char* name) {
    // A library that did not open gives null for each of its functions, without asking dlsym,
    // where a null handle could mean a search elsewhere.
    void* const found = library ? dlsym(library, name) : nullptr;
    if (!found) isComplete = false;
    return reinterpret_cast<Function>(found);
  }
};

const Libraries& av() {
  // Made once, on the first call, and never destroyed, so the pointers stay valid even for objects
  // that are destroyed while the program ends.
  static const Libraries& libraries = *[] {
    const auto* const loaded = new Libraries;
    // With anything absent, this pointer itself may be null.
    if (loaded->isComplete) loaded->av_log_set_level(AV_LOG_QUIET);
    return loaded;
  }();
  return libraries;
}

// The frames of one stream in their order.
class Stream {
 public:
  // The frame and the packet already exist here, from their member initializers. If opening fails
  // halfway, the destructor releases what was made.
  Stream(std::shared_ptr<const std::string> file, AVMediaType kind) : m_file(std::move(file)) {
    m_isOpen = m_frame && m_packet && open(kind);
  }
  ~Stream() {
    // The container reads through m_input, so it is closed first. Closing it leaves an input that
    // was supplied from outside alone, hence the steps after it. The buffer is taken from m_input
    // because the library may have replaced the one it was given.
    av().avcodec_free_context(&m_decoder);
    av().avformat_close_input(&m_container);
    if (m_input) av().av_freep(&m_input->buffer);
    av().avio_context_free(&m_input);
    av().av_packet_free(&m_packet);
    av().av_frame_free(&m_frame);
  }
  // The input holds the address of this object for its callbacks, so a copy would read through the
  // wrong one.
  Stream(const Stream&) = delete;
  Stream& operator=(const Stream&) = delete;

  bool isOpen() const { return m_isOpen; }

  // Valid until the next call. What is damaged is left out.
  AVFrame* next() {
    // Frames are taken until the decoder wants more, then one packet is fed. Other decoding errors
    // also lead to the next packet. The loop ends when the decoder is drained or feed() has
    // nothing left.
    while (m_isOpen) {
      const int result = av().avcodec_receive_frame(m_decoder, m_frame);
      if (result == 0) return m_frame;
      if (result == AVERROR_EOF) break;
      if (!feed()) break;
    }
    return nullptr;
  }

  // In milliseconds from the start of the stream: with a time base of 1/1000, a start of 40 and a
  // timestamp of 540 it is 500. A frame without a timestamp gets 0.
  double timeOf(const AVFrame& frame) const {
    const std::int64_t begin = m_stream->start_time == AV_NOPTS_VALUE ? 0 : m_stream->start_time;
    const bool isTimed = frame.best_effort_timestamp != AV_NOPTS_VALUE;
    return isTimed ? double(frame.best_effort_timestamp - begin) * av_q2d(m_stream->time_base) * 1000 : 0;
  }

 private:
  bool open(AVMediaType kind) {
    constexpr int BUFFER = 64 << 10;
    auto* const buffer = static_cast<unsigned char*>(av().av_malloc(BUFFER));
    m_input = av().avio_alloc_context(buffer, BUFFER, 0, this, read, nullptr, seek);
    m_container = av().avformat_alloc_context();
    if (!m_input || !m_container) return false;
    // Set before opening, so that the library reads through the callbacks; that is why no name is
    // passed below.
    m_container->pb = m_input;
    AVDictionary* options = nullptr;
    av().av_dict_set(&options, "format_whitelist", FORMATS, 0);
    const int opened = av().avformat_open_input(&m_container, nullptr, nullptr, &options);
    // Opening leaves the options it did not use in the dictionary, which still belongs to the
    // caller.
    av().av_dict_free(&options);
    if (opened < 0 || av().avformat_find_stream_info(m_container, nullptr) < 0) return false;

    const AVCodec* codec = nullptr;
    const int found = av().av_find_best_stream(m_container, kind, -1, -1, &codec, 0);
    if (found < 0 || !codec) return false;
    m_stream = m_container->streams[found];
    m_decoder = av().avcodec_alloc_context3(codec);
    return m_decoder && av().avcodec_parameters_to_context(m_decoder, m_stream->codecpar) >= 0 &&
           av().avcodec_open2(m_decoder, codec, nullptr) >= 0;
  }

  // The end of the file is told by an empty packet, and the decoder then gives what it still holds.
  bool feed() {
    while (!m_isFed && av().av_read_frame(m_container, m_packet) >= 0) {
      const bool isOurs = m_packet->stream_index == m_stream->index;
      // The result is ignored on purpose: a packet that the decoder refuses is passed over, and
      // next() goes on with the following one.
      if (isOurs) av().avcodec_send_packet(m_decoder, m_packet);
      av().av_packet_unref(m_packet);
      if (isOurs) return true;
    }
    // The first time this notes the end and goes on to tell the decoder; the second time it
    // returns false, which keeps next() from looping forever.
    if (std::exchange(m_isFed, true)) return false;
    return av().avcodec_send_packet(m_decoder, nullptr) >= 0;
  }

  static int read(void* self, unsigned char* into, int size) {
    auto& stream = *static_cast<Stream*>(self);
    // copy() throws if the position is beyond the end. seek() and the count added below keep it at
    // most at the size, where 0 bytes are copied and the end is reported.
    const std::size_t count = stream.m_file->copy(reinterpret_cast<char*>(into), std::size_t(size), stream.m_position);
    stream.m_position += count;
    return count ? int(count) : AVERROR_EOF;
  }

  static std::int64_t seek(void* self, std::int64_t offset, int whence) {
    auto& stream = *static_cast<Stream*>(self);
    const auto size = std::int64_t(stream.m_file->size());
    whence &= ~AVSEEK_FORCE;
    // A question about the size, which must not move the position.
    if (whence == AVSEEK_SIZE) return size;
    if (whence == SEEK_CUR) offset += std::int64_t(stream.m_position);
    if (whence == SEEK_END) offset += size;
    // The end itself is allowed. In a file of 1000 bytes, -100 from the end gives 900, while 1
    // from the end is refused and the position stays.
    if (offset < 0 || offset > size) return AVERROR(EINVAL);
    stream.m_position = std::size_t(offset);
    return offset;
  }

  const std::shared_ptr<const std::string> m_file;
  std::size_t m_position = 0;
  AVIOContext* m_input = nullptr;
  AVFormatContext* m_container = nullptr;
  AVStream* m_stream = nullptr;
  AVCodecContext* m_decoder = nullptr;
  // Calls through the loaded pointers, so no Stream may be made unless isComplete is true.
  AVPacket* m_packet = av().av_packet_alloc();
  AVFrame* m_frame = av().av_frame_alloc();
  bool m_isOpen = false, m_isFed = false;
};

class DecodedMovie final : public Movie {
 public:
  explicit DecodedMovie(std::shared_ptr<const std::string> file)
      : m_file(std::move(file)), m_pictures(m_file, AVMEDIA_TYPE_VIDEO) {}
  ~DecodedMovie() override { av().sws_freeContext(m_scaler); }

  bool begin() {
    m_first = m_pictures.isOpen() ? next(0) : std::nullopt;
    return m_first.has_value();
  }

  Samples sound() override;

  std::optional<MoviePicture> next(double fromMs) override {
    // The picture that begin() took is handed out first, whatever fromMs says; otherwise it would
    // be lost.
    if (m_first) return std::exchange(m_first, std::nullopt);
    const AVFrame* frame = m_pictures.next();
    while (frame && m_pictures.timeOf(*frame) < fromMs) frame = m_pictures.next();
    return frame ? picture(*frame) : std::nullopt;
  }

 private:
  // Nothing for a size out of range or without a converter, which the caller of next() can't tell
  // from the end of the movie.
  std::optional<MoviePicture> picture(const AVFrame& frame) {
    const int width = frame.width, height = frame.height;
    if (std::min(width, height) <= 0 || std::max(width, height) > MOST_PIXELS_A_SIDE) return std::nullopt;
    // Keeps the converter while size and format stay the same, and otherwise frees it and makes
    // another. Both sizes are equal, so only the pixel format changes.
    m_scaler = av().sws_getCachedContext(m_scaler, width, height, AVPixelFormat(frame.format), width, height,
                                         AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr, nullptr);
    if (!m_scaler) return std::nullopt;
    MoviePicture picture{m_pictures.timeOf(frame), {width, height, false, {}}};
    picture.pixels.bytes.resize(std::size_t(width) * std::size_t(height) * 4);
    std::uint8_t* const rows[] = {picture.pixels.bytes.data()};
    const int rowSizes[] = {width * 4};
    av().sws_scale(m_scaler, frame.data, frame.linesize, 0, height, rows, rowSizes);
    return picture;
  }

  // Declared before m_pictures, whose construction uses it.
  const std::shared_ptr<const std::string> m_file;
  Stream m_pictures;
  SwsContext* m_scaler = nullptr;
  std::optional<MoviePicture> m_first;  // decoded to see whether there is one
};

// Gives 16-bit samples for two ears at the stream's own rate; empty when there is no sound or its
// rate is out of range.
Samples DecodedMovie::sound() {
  Stream stream(m_file, AVMEDIA_TYPE_AUDIO);
  const AVFrame* frame = stream.next();
  if (!frame || frame->sample_rate < 8000 || frame->sample_rate > 192000) return {};

  Samples samples{frame->sample_rate, {}, {}};
  SwrContext* converter = av().swr_alloc();
  AVFrame* ears = av().av_frame_alloc();
  // The length is checked before each frame, so the last one may go a little over. At 48000 Hz the
  // limit is 86400000 samples for each ear.
  while (converter && ears && frame && samples.left.size() < std::size_t(samples.rate) * MOST_SOUND_SECONDS) {
    // Set again for every frame, because av_frame_unref below clears these fields along with the
    // samples.
    ears->sample_rate = samples.rate;
    ears->format = AV_SAMPLE_FMT_S16P;
    av().av_channel_layout_default(&ears->ch_layout, 2);
    if (av().swr_convert_frame(converter, ears, frame) < 0) break;  // a stream that changes is cut there
    const auto take = [&](std::vector<std::int16_t>& ear, int channel) {
      const auto* const begin = reinterpret_cast<const std::int16_t*>(ears->data[channel]);
      ear.insert(ear.end(), begin, begin + ears->nb_samples);
    };
    take(samples.left, 0);
    take(samples.right, 1);
    av().av_frame_unref(ears);
    // Only now, since this call overwrites the frame that was just converted.
    frame = stream.next();
  }
  av().av_frame_free(&ears);
  av().swr_free(&converter);
  return samples;
}

}  // namespace

std::unique_ptr<Movie> openMovie(std::shared_ptr<const std::string> file, std::string& whyNot) {
  // The comma sets the reason and then returns null. On success whyNot is left as it was.
  if (!av().isComplete) return whyNot = "the libraries for movies cannot be opened", nullptr;
  auto movie = std::make_unique<DecodedMovie>(std::move(file));
  if (movie->begin()) return movie;
  return whyNot = "it has no pictures that can be decoded", nullptr;
}

}  // namespace platform
