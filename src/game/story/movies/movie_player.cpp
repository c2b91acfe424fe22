/*
 * Plays a movie by decoding one picture ahead on a worker. Once the file is read and opened,
 * askForNext fetches a picture, takeNext keeps it in m_next, and show makes it the current one
 * when its time has come and asks for another. Update drives this by m_atMs, the time in the
 * movie, and reports the end. Render only draws m_shown and uploads it when needed.
 */
#include "game/story/movies/movie_player.h"

#include <algorithm>

#include "base/debugger.h"
#include "base/time/time_helper.h"
#include "engine/core_engine.h"
#include "files/pack_factory.h"
#include "platform/workers.h"
#include "render/render_stacks.h"
#include "render/texture_proxy.h"
#include "sound/sound_manager.h"

MoviePlayer::MoviePlayer(const std::string& path, kv_Call<bool> ended) : m_path(path), m_ended(std::move(ended)) {
  const auto read = [this](int, const kv_Content& content) { open(content.bytes); };
  kv_PackFactory::INST().OpenFileAsync(path, {this, read});
}

void MoviePlayer::dispose() {
  // Dropped first, so that nothing below can still report an end.
  m_ended = nullptr;
  if (m_channel) m_channel->stop();
  m_movie = nullptr, m_sound = nullptr, m_channel = nullptr;
  kv_SafeDispose(std::exchange(m_texture, nullptr).get());
  kv_IBase::dispose();
}

// --- The beginning ---

void MoviePlayer::open(const std::shared_ptr<const std::string>& file) {
  // Holds the file's bytes and not the player, which may be disposed while the worker decodes.
  const auto decode = [file] {
    Opened opened;
    if (!file) return opened.whyNot = "there is no such file", opened;
    opened.movie = platform::openMovie(file, opened.whyNot);
    if (opened.movie) opened.sound = std::make_shared<platform::SoundBuffers>(opened.movie->sound());
    return opened;
  };
  platform::inBackground<Opened>(decode, {this, [this](Opened& opened) { begin(opened); }});
}

void MoviePlayer::begin(Opened& opened) {
  if (!opened.movie) {
    kv_Debugger::FatalPrint(kv_BugReportCategory::Resource, "no movie in " + m_path + ": " + opened.whyNot);
    // Only noted here; the next Update reports it, as the caller is promised.
    m_hasFailed = true;
    return;
  }
  m_movie = std::move(opened.movie);
  m_sound = kv_Make<platform::Sound>();
  m_sound->load(std::move(opened.sound));
  askForNext();
}

// --- Pictures ---

void MoviePlayer::askForNext() {
  m_isAsking = true;
  // Movie and time are copied, so the worker reads no member that Update may change meanwhile.
  const auto decode = [movie = m_movie, from = m_atMs] { return movie->next(from); };
  platform::inBackground<Picture>(decode, {this, [this](Picture& picture) { takeNext(picture); }});
}

void MoviePlayer::takeNext(Picture& picture) {
  m_isAsking = false;
  m_next = std::move(picture);
  // Without a further picture the length stays as it was, and isOver waits for it to pass.
  if (!m_next) return;
  const double before = m_shown ? m_shown->atMs : m_next->atMs;
  // With 960 shown and 1000 next, the length becomes 1040. For the very first picture there is no
  // distance yet, so it is just its own time.
  m_lengthMs = m_next->atMs + (m_next->atMs - before);  // the last one stays as long as the one before
}

void MoviePlayer::Update() {
  if (m_hasFailed) return end(false);
  if (!m_movie) return;
  passTime();
  if (m_next && (!m_shown || m_next->atMs <= m_atMs)) show();  // the first may come late, where a file is damaged
  // Asked after show, which has set m_isAsking again, so a movie does not end between two
  // pictures.
  if (isOver()) end(true);
}

// The sound leads where there is one.
void MoviePlayer::passTime() {
  constexpr std::int64_t MOST_MS = 100;  // the client may have slept
  const std::int64_t now = qd_TimeHelper::GetRealTickCount();
  // After a sleep of 5000 ms only 100 count. This also covers the first call, where m_lookedAt is
  // still 0.
  const std::int64_t passed = std::min(now - std::exchange(m_lookedAt, now), MOST_MS);
  // The larger value keeps time from running back. When the sound ends before the pictures, the
  // clock goes on from there.
  if (m_channel && m_channel->isPlaying()) m_atMs = std::max(m_atMs, m_channel->positionMs());
  else if (m_shown) m_atMs += double(passed);
}

void MoviePlayer::show() {
  // The sound starts with the first picture, so both begin together. Its volume is taken once: 0.5
  // overall and 0.8 for the music give 0.4.
  if (!m_shown) {
    const auto* const sounds = kv_SoundManager::INST;
    const double volume = sounds ? sounds->GetGlobalVolume() * sounds->GetCategoryVolume(kv_SoundManager::BGM) : 1;
    m_channel = platform::SoundChannel::play(m_sound, {.volume = volume});
  }
  m_shown = std::exchange(m_next, std::nullopt);
  m_isUploaded = false;
  askForNext();
}

bool MoviePlayer::isOver() const {
  return !m_next && !m_isAsking && m_atMs >= m_lengthMs && !(m_channel && m_channel->isPlaying());
}

// Emptied before the call, because the listener may dispose the player, as Step_PlayMovie does.
void MoviePlayer::end(bool hasPlayed) { std::exchange(m_ended, nullptr)(hasPlayed); }

// --- Drawing ---

kv_Point MoviePlayer::size() const {
  return m_shown ? kv_Point(m_shown->pixels.width, m_shown->pixels.height) : kv_Point();
}

// Null without a context. A new one has lost what the last one held.
kv_TextureProxy* MoviePlayer::texture() {
  platform::GpuContext* const context = kv_EngineINST->Context3DProxy()->ActiveContext3D();
  if (!context || !m_shown) return nullptr;
  const platform::Pixels& pixels = m_shown->pixels;
  const bool fits = m_texture && m_texture->valid() && m_texture->base()->isLive() &&
                    m_texture->width() == pixels.width && m_texture->height() == pixels.height;
  if (!fits) {
    if (!m_texture) m_texture = kv_Make<kv_TextureProxy>();
    m_texture->Reset(
        kv_Make<platform::GpuTexture>(context, pixels.width, pixels.height, platform::TextureFormat::Rgba8), true,
        pixels.width, pixels.height);
    m_isUploaded = false;
  }
  // Uploads once for each picture or new texture, however often it is drawn.
  if (!std::exchange(m_isUploaded, true)) m_texture->base()->upload(pixels, 0, 0);
  return m_texture.get();
}

void MoviePlayer::Render(kv_IRenderer& renderer, const kv_Rectangle& area) {
  kv_TextureProxy* const picture = texture();
  if (!picture) return;
  // A picture of 1280x720 in an area of 1024x768 gets the smaller scale, 0.8, becomes 1024x576 and
  // starts 96 below the top.
  const double scale = std::min(area.width / picture->width(), area.height / picture->height());
  const kv_PushedOrigin origin(area.x + (area.width - picture->width() * scale) / 2,
                               area.y + (area.height - picture->height() * scale) / 2);
  kv_MatrixStack::Current().prependScale(scale, scale);
  renderer.RenderUV(picture, 0, 0, 1, 1);
}
