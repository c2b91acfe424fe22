#pragma once

#include <memory>
#include <string>

#include "platform/pictures/bitmap.h"
#include "platform/text/text_format.h"

namespace litehtml {
class element;
}

namespace platform::web {

class PageFiles;

// A text as the layout library has read it, with the styles that had come by then. Whatever takes it too long throws.
class PageDocument {
 public:
  PageDocument(const std::string& html, const std::string& address, PageFiles& files, int width, int height);
  ~PageDocument();

  void layOut(int width, int height);
  int height() const;
  void draw(Pixels& pixels, int scrolled);

  litehtml::element& root() const;
  const std::string& base() const;  // of its relative addresses
  TextFormat formatOf(litehtml::element& element) const;

 private:
  class Host;
  std::unique_ptr<Host> m_host;
};

}  // namespace platform::web
