#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// What the launcher's slideshow plays. A scenes file:
//   <scenes>
//     <scene sequence_order="true" bgsound="">      anything but "true": shuffled
//       <step delayMs="6000" resource="install/images/slide_1.png" tip=""/>

struct _storyPiece {
  int m_delayMs = 0;       // of the game clock
  std::string m_resource;  // empty: the picture stays
  std::string m_tip;       // not shown
};

struct _storyScene {
  bool m_bSequenceOrder = false;
  std::string m_soundBG;  // not played
  std::vector<_storyPiece> m_list;
};

// The scenes, and the place in the one that plays. That one loops for ever.
class _storyMgr {
 public:
  static constexpr int RANDOM_SCENE = -1;

  // Appends the scenes of that file. One that is missing or damaged has none.
  void load(const std::string& nativePath);

  void start(int scene);               // at its first step with a picture
  bool Next();                         // false while the present step's time is not up
  const _storyPiece* current() const;  // null without a scene that has steps

 private:
  void advance();
  void shuffle();
  void beginStep();

  std::vector<_storyScene> m_tableScenes;
  std::vector<std::size_t> m_Ordering;  // of the steps
  std::size_t m_iScene = 0, m_iOrder = 0;
  std::int64_t m_nextPieceTick = 0;
};
