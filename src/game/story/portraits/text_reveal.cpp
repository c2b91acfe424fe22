/*
 * Reveals a text by counting characters. m_ends holds the byte at which each character ends in the
 * marked text, so a count becomes a prefix. Speed changes and pauses wait in order and are used up
 * as the count reaches them.
 */
#include "game/story/portraits/text_reveal.h"

#include <algorithm>

#include "data/constants/const_vars.h"
#include "ui/text/text_markup.h"

TextReveal::TextReveal(std::string text, std::vector<PortraitTextSpeed> speeds)
    : m_text(std::move(text)), m_ends(kv_TextMarkup::characterEnds(m_text)), m_speeds(std::move(speeds)) {
  setSpeed(0);
}

std::string TextReveal::shown() const { return m_count == 0 ? "" : m_text.substr(0, m_ends[m_count - 1]); }

void TextReveal::setSpeed(double secondsACharacter) {
  m_speed = secondsACharacter > 0 ? secondsACharacter : kv_ConstVars::PORTRAIT_DEFAULT_TEXT_ANIMATION_TIME;
}

bool TextReveal::isAtChange() const {
  // A change is due before the character whose end lies beyond it; at the text's end whatever is
  // left is due.
  return !m_speeds.empty() && (m_count == m_ends.size() || m_speeds.front().at < m_ends[m_count]);
}

// False while the text stops.
bool TextReveal::passChanges() {
  for (; isAtChange(); m_speeds.erase(m_speeds.begin())) {
    const PortraitTextSpeed& change = m_speeds.front();
    if (!change.stops) {
      setSpeed(change.seconds);
    } else {
      if (change.seconds <= 0 || m_time < change.seconds) return false;
      m_time -= change.seconds;
    }
  }
  return true;
}

bool TextReveal::update(double elapsed) {
  const auto state = [this] { return std::pair(m_count, isComplete()); };
  const auto before = state();
  // Time left over is kept: at 0.05 a character, 0.12 seconds bring two and leave 0.02.
  for (m_time += elapsed; passChanges() && m_count < m_ends.size() && m_time >= m_speed; ++m_count) m_time -= m_speed;
  return state() != before;
}

void TextReveal::complete() {
  const auto waitsForTap = [](const PortraitTextSpeed& change) { return change.stops && change.seconds <= 0; };
  // Otherwise the time spent waiting for a tap would bring out many characters at once.
  m_time = 0;
  if (isAtChange() && waitsForTap(m_speeds.front())) {
    m_speeds.erase(m_speeds.begin());
    return;
  }
  for (; !m_speeds.empty() && !waitsForTap(m_speeds.front()); m_speeds.erase(m_speeds.begin()))
    if (!m_speeds.front().stops) setSpeed(m_speeds.front().seconds);
  m_count = m_ends.size();
  // Counts the characters that end at or before the stop: with ends 1, 2, 3, 4 and a stop at 2,
  // two are shown.
  if (!m_speeds.empty()) m_count = std::size_t(std::ranges::upper_bound(m_ends, m_speeds.front().at) - m_ends.begin());
}
