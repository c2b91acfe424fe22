#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "platform/text/text_format.h"

struct _cairo;
struct _PangoLayout;

namespace platform::web {

// One font of a page. Pages are measured and drawn word by word, so it keeps the words that it has shaped.
class PageFont {
 public:
  PageFont(const std::string& families, TextFormat format, bool isStruck);  // "Arial, sans-serif"
  ~PageFont() { forgetWords(); }
  PageFont(const PageFont&) = delete;
  PageFont& operator=(const PageFont&) = delete;

  const TextFormat& format() const { return m_format; }
  int ascent() const { return m_ascent; }
  int descent() const { return m_descent; }
  bool hasLine() const { return m_format.underline || m_isStruck; }

  int widthOf(const char* word);
  void draw(_cairo* cairo, const char* word, int x, int top);  // in the current colour

 private:
  _PangoLayout* shaped(const char* text);
  void forgetWords();

  TextFormat m_format;
  bool m_isStruck;
  int m_ascent, m_descent;
  std::unordered_map<std::string, _PangoLayout*> m_words;
};

// The pieces between which a line may end, also in scripts that have no blanks. Each blank is a piece.
using PieceCall = std::function<void(const char*)>;
void splitIntoWords(std::string_view text, const PieceCall& onWord, const PieceCall& onBlank);

}  // namespace platform::web
