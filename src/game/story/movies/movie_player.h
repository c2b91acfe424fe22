#pragma once

#include <memory>
#include <optional>
#include <string>

#include "base/maths/geometry.h"
#include "objects/call.h"
#include "platform/pictures/movie.h"

class kv_IRenderer;
class kv_TextureProxy;

// Plays a movie file with its sound, in real time: a pause of the game does not stop it. Pictures that come too late
// are left out.
class MoviePlayer final : public kv_IBase {
 public:
  // The end comes once, in a later update; false when the file is missing or broken.
  MoviePlayer(const std::string& path, kv_Call<bool> ended);
  void dispose() override;  // falls silent, and tells nobody

  void Update();
  kv_Point size() const;                                          // of its pictures; 0 before the first
  void Render(kv_IRenderer& renderer, const kv_Rectangle& area);  // as large as fits, in its middle

 private:
  struct Opened {
    std::shared_ptr<platform::Movie> movie;
    std::shared_ptr<platform::SoundBuffers> sound;
    std::string whyNot;
  };
  using Picture = std::optional<platform::MoviePicture>;

  void open(const std::shared_ptr<const std::string>& file);
  void begin(Opened& opened);
  void askForNext();
  void takeNext(Picture& picture);
  void passTime();
  void show();
  bool isOver() const;
  void end(bool hasPlayed);
  kv_TextureProxy* texture();

  const std::string m_path;
  kv_Call<bool> m_ended;
  std::shared_ptr<platform::Movie> m_movie;  // a worker has it while the next picture is asked for
  kv_Ref<platform::Sound> m_sound;
  kv_Ref<platform::SoundChannel> m_channel;

  std::int64_t m_lookedAt = 0;        // on the real clock
  double m_atMs = 0, m_lengthMs = 0;  // in the movie, and of the pictures so far
  Picture m_shown, m_next;
  bool m_isAsking = false, m_hasFailed = false, m_isUploaded = false;
  kv_Ref<kv_TextureProxy> m_texture;
};
