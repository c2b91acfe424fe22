/*
 * Decodes picture files on worker threads and hands the results over in portions that leave the
 * frame its time. Decode reserves a place in the queue and starts the work; once the place is
 * ready, schedule posts handOver, which empties the queue from the front until it meets an
 * unfinished picture or a full frame. The queue has no lock, so these steps must share one thread;
 * the function decode, which runs on the workers, does not touch it.
 */
#include "render/picture_loader.h"

#include <chrono>
#include <deque>

#include "base/events/event_helper.h"
#include "files/pack_factory.h"
#include "platform/clock.h"
#include "platform/gpu/gpu.h"
#include "platform/workers.h"
#include "render/atf_format.h"
#include "render/context3d_manager.h"

namespace {

using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;
constexpr milliseconds FRAME(16), PART_OF_A_FRAME(3);
constexpr milliseconds PART_WHILE_DARK(12);  // nothing is drawn while a lost context comes back

struct Place {
  kv_PictureLoader::Take take;
  kv_LoadedPicture picture;
  bool isReady = false;
};

struct Queue {
  std::deque<std::shared_ptr<Place>> places;
  Clock::time_point frame;
  Clock::duration used{};  // in that frame
  Clock::duration last{};  // by the last picture: the next one may take as long
  bool isDue = false;
};
// Never freed, so a callback that comes late at exit still finds it.
Queue& queue = *new Queue;

bool isFrameFull() {
  if (platform::TestClock::exists()) return false;  // no next frame would come, and how long it took is chance
  const Clock::duration expected = queue.used + queue.last;
  // The first picture of a frame passes however long the last one took, so the queue cannot stall.
  // After 2 ms used and a last picture of 2 ms, 4 ms are expected and the frame is full, unless a
  // lost context is coming back.
  if (queue.used == Clock::duration() || expected <= PART_OF_A_FRAME) return false;
  kv_Context3DManager* manager = kv_Context3DManager::INST;
  return expected > PART_WHILE_DARK || !manager || !manager->IsRecoveringBuffer();
}

void handOver();
void schedule() {
  // isDue keeps a single handOver under way; a picture that becomes ready meanwhile is left to
  // that one.
  if (queue.isDue || queue.places.empty() || !queue.places.front()->isReady) return;
  queue.isDue = true;
  const bool waits = isFrameFull();
  qd_EventHelper::DispatchEvent(waits ? double(FRAME.count()) : 0, [waits] {
    if (waits) queue.used = {};
    handOver();
  });
}

void handOver() {
  auto now = Clock::now();
  if (now - queue.frame >= FRAME) queue.frame = now, queue.used = {};
  while (!queue.places.empty() && queue.places.front()->isReady && !isFrameFull()) {
    // The place leaves the queue before its take runs, as a take may call Decode and so change the
    // queue.
    const auto place = std::move(queue.places.front());
    queue.places.pop_front();
    qd_EventHelper::Run(place->take, place->picture);
    // start gets the old time and now the new one, so the end of one picture begins the next.
    const auto start = std::exchange(now, Clock::now());
    queue.last = now - start;
    queue.used += queue.last;
  }
  queue.isDue = false;
  schedule();
}

// Of what a texture can hold, else nothing.
std::optional<platform::Area> sizeInTexture(int width, int height, const kv_TextureFit& fit) {
  constexpr int LARGEST_PICTURE = 3000;
  const auto [smaller, larger] = std::minmax(width, height);
  if (smaller <= 1 || larger > LARGEST_PICTURE) return std::nullopt;
  return platform::Area{0, 0, qd_ShaderHelper::ConvTextureSize(width, fit.options, fit.maxSide),
                        qd_ShaderHelper::ConvTextureSize(height, fit.options, fit.maxSide)};
}

std::span<const std::uint8_t> bytesOf(const std::string& file) {
  return {reinterpret_cast<const std::uint8_t*>(file.data()), file.size()};
}

// For a blind context (platform/gpu/gpu_switch.h): the texels have a size and no bytes.
kv_LoadedPicture measure(const std::string& file, const kv_TextureFit& fit) {
  const auto size = platform::imageSize(bytesOf(file));
  if (!size) return {};
  const auto texels = sizeInTexture(size->width, size->height, fit).value_or(platform::Area());
  return {size->width, size->height, {texels.width, texels.height, true, {}}, {}, {}};
}

kv_LoadedPicture decode(const std::string& file, const kv_TextureFit& fit, bool withOriginal, bool isSeen) {
  kv_LoadedPicture result;
  if (kv_AtfFormat::isAtfData(file)) {
    result.container = file;
    return result;
  }
  // The size is enough for a blind context, but a wanted original has to be decoded even there.
  if (!isSeen && !withOriginal) return measure(file, fit);
  auto picture = platform::decodeImage(bytesOf(file), fit.mostPixels);
  if (!picture) return result;
  result.width = picture->width;
  result.height = picture->height;
  // Copied before the next line moves the picture away.
  if (withOriginal) result.original = *picture;
  result.texels = kv_FitIntoTexture(std::move(*picture), fit);
  return result;
}

}  // namespace

namespace kv_PictureLoader {

void Decode(const std::shared_ptr<const std::string>& file, const kv_TextureFit& fit, Take take, bool withOriginal) {
  const auto place = std::make_shared<Place>();
  place->take = std::move(take);
  // The place is taken before the work starts, so a small picture that is decoded first still
  // waits behind a larger one queued earlier.
  queue.places.push_back(place);
  const bool isSeen = !platform::GpuContext::current() || !platform::GpuContext::current()->isBlind();
  platform::inBackground<kv_LoadedPicture>(
      [file, fit, withOriginal, isSeen] { return decode(*file, fit, withOriginal, isSeen); },
      [place](kv_LoadedPicture& picture) {
        place->picture = std::move(picture);
        place->isReady = true;
        schedule();
      });
}

void Load(const std::string& key, const kv_TextureFit& fit, const Take& take) {
  kv_PackFactory::INST().OpenFileAsync(key, [fit, take](int, const kv_Content& content) {
    // A file without bytes still goes through the queue, so its take gets its turn too.
    static const auto nothing = std::make_shared<const std::string>();
    Decode(content.bytes ? content.bytes : nothing, fit, take);
  });
}

}  // namespace kv_PictureLoader

platform::Pixels kv_FitIntoTexture(platform::Pixels picture, const kv_TextureFit& fit) {
  const auto size = sizeInTexture(picture.width, picture.height, fit);
  if (!size) return {};
  const auto [x, y, width, height] = *size;
  const kv_Point scale = qd_ShaderHelper::GetTextureScale(picture.width, picture.height, width, height, fit.options);
  if (width == picture.width && height == picture.height) return picture;
  return platform::fitted(picture, scale.x, scale.y, width, height);
}
