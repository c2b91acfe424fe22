#pragma once

#include <memory>
#include <optional>
#include <string>

#include "platform/pictures/bitmap.h"
#include "platform/sound.h"

// Movie files, from their bytes: FLV, MP4 and WebM. The libraries that decode them are slow to load, and are opened
// with the first movie.
namespace platform {

struct MoviePicture {
  double atMs = 0;  // from the beginning of the movie
  Pixels pixels;
};

// On any thread, but only on one at a time.
class Movie {
 public:
  virtual ~Movie() = default;
  virtual Samples sound() = 0;  // all of it; empty for a silent movie
  // The next picture that is not older than this. Nothing after the last one.
  virtual std::optional<MoviePicture> next(double fromMs) = 0;
};

// Null and a reason when nothing in it can be shown.
std::unique_ptr<Movie> openMovie(std::shared_ptr<const std::string> file, std::string& whyNot);

}  // namespace platform
