#pragma once

#include <array>
#include <cstddef>
#include <memory>
#include <vector>

#include "base/maths/matrix3d.h"
#include "platform/trace.h"
#include "render/color_matrix.h"
#include "render/draw_modes.h"

// Where, in which colour and with which blend mode the next quad is drawn. A drawable pushes, combines its own matrix
// and colour with the current ones in place, draws itself and its children, and pops. All three are empty when a
// render pass begins.
//
// They are inline and static because every quad passes here several times.

// Entries keep their place as long as the program runs: callers hold the current one across a push.
template <class T>
class kv_RenderStack {
 public:
  T& top() { return *m_top; }
  void push() {
    const T& below = *m_top;
    pushEmpty() = below;
  }
  T& pushEmpty() {  // holds what was there last
    m_top = m_top + 1 != m_end ? m_top + 1 : firstOfNextBlock();
    return *m_top;
  }
  void pop() {
    if (m_top != m_begin) --m_top;
    else lastOfBlockBelow();
  }
  void clear() { enter(0), m_top = m_begin; }
  // Counted from the base; null above the current one.
  const T* at(std::size_t index) const {
    const std::size_t current = m_block * SIZE + std::size_t(m_top - m_begin);
    return index <= current ? m_blocks[index / SIZE]->data() + index % SIZE : nullptr;
  }

 private:
  static constexpr std::size_t SIZE = 32;
  using Block = std::array<T, SIZE>;

  [[gnu::noinline]] T* firstOfNextBlock() {
    if (m_block + 1 == m_blocks.size()) m_blocks.push_back(std::make_unique<Block>());
    enter(m_block + 1);
    return m_begin;
  }
  [[gnu::noinline]] void lastOfBlockBelow() {
    if (m_block == 0) return platform::trace("[render] pop without a push");
    enter(m_block - 1);
    m_top = m_end - 1;
  }
  void enter(std::size_t block) {
    m_block = block;
    m_begin = m_blocks[block]->data();
    m_end = m_begin + SIZE;
  }

  std::vector<std::unique_ptr<Block>> m_blocks = [] {
    std::vector<std::unique_ptr<Block>> blocks;
    blocks.push_back(std::make_unique<Block>());
    return blocks;
  }();
  std::size_t m_block = 0;
  T* m_begin = m_blocks[0]->data();
  T* m_end = m_begin + SIZE;
  T* m_top = m_begin;
};

class kv_MatrixStack {
 public:
  static void Clear() { s_stack.clear(), s_stack.top().identity(); }
  static void Push() { s_stack.push(); }
  static void Push(const kv_Matrix3D& local) {  // and prepends it
    const kv_Matrix3D& parent = s_stack.top();
    s_stack.pushEmpty().combine(local, parent);
  }
  static void Pop() { s_stack.pop(); }
  static kv_Matrix3D& Current() { return s_stack.top(); }
  static void setCurrent(const kv_Matrix3D& matrix) { s_stack.top() = matrix; }
  static const kv_Matrix3D* Get(std::size_t index) { return s_stack.at(index); }

 private:
  static inline kv_RenderStack<kv_Matrix3D> s_stack;
};

class kv_ColorStack {
 public:
  static void Clear() { unLock(), s_stack.clear(), s_stack.top().Identity(); }
  static void Push() { s_stack.push(); }
  static void Push(const kv_ColorMatrix& local) {  // and applies it after
    const kv_ColorMatrix& parent = s_stack.top();
    s_stack.pushEmpty().combine(parent, local);
  }
  static void Pop() { s_stack.pop(); }
  static kv_ColorMatrix& Current() { return s_locked ? lockedCopy() : s_stack.top(); }
  static void setCurrent(const kv_ColorMatrix& color) { Current() = color; }
  static const kv_ColorMatrix& Shown() { return s_locked ? s_lockedColor : s_stack.top(); }  // for renderers

  // Until it is unlocked, everything is drawn in the colour of this moment: whatever drawables do to the current one
  // is lost. A shadow pass draws whole models in one colour so.
  static void lock() { s_lockedColor = s_stack.top(), s_locked = true; }
  static void unLock() { s_locked = false; }
  static bool isLock() { return s_locked; }

 private:
  [[gnu::noinline]] static kv_ColorMatrix& lockedCopy() { return s_scratch = s_lockedColor; }

  static inline kv_RenderStack<kv_ColorMatrix> s_stack;
  static inline kv_ColorMatrix s_lockedColor, s_scratch;
  static inline bool s_locked = false;
};

class kv_BlendStack {
 public:
  static void Clear() { s_stack.clear(), s_stack.top() = kv_BlendMode::Normal; }
  static void Push(int mode = kv_BlendMode::NIL) {  // NIL: the current mode again
    s_stack.push();
    if (mode != kv_BlendMode::NIL) s_stack.top() = mode;
  }
  static void Pop() { s_stack.pop(); }
  static int Current() { return s_stack.top(); }
  static void setCurrent(int mode) { s_stack.top() = mode; }
  static int Get(std::size_t index) { return s_stack.at(index) ? *s_stack.at(index) : int(kv_BlendMode::NIL); }

 private:
  struct Mode {
    int value = kv_BlendMode::Normal;
    Mode& operator=(int mode) { return value = mode, *this; }
    operator int() const { return value; }
  };
  static inline kv_RenderStack<Mode> s_stack;
};

// Pushes matrix and colour for as long as it lives, so that an error in between leaves the stacks as they were.
//   const kv_Pushed pushed(LocalMatrix(), LocalColor());
class kv_Pushed {
 public:
  kv_Pushed(const kv_Matrix3D& matrix, const kv_ColorMatrix& color) {
    kv_MatrixStack::Push(matrix), kv_ColorStack::Push(color);
  }
  kv_Pushed() { kv_MatrixStack::Push(), kv_ColorStack::Push(); }
  ~kv_Pushed() { kv_ColorStack::Pop(), kv_MatrixStack::Pop(); }
  kv_Pushed(const kv_Pushed&) = delete;
  kv_Pushed& operator=(const kv_Pushed&) = delete;
};

// Moves the origin of the current matrix for as long as it lives.
class kv_PushedOrigin {
 public:
  kv_PushedOrigin(double x, double y) { kv_MatrixStack::Push(), kv_MatrixStack::Current().prependTranslation(x, y); }
  ~kv_PushedOrigin() { kv_MatrixStack::Pop(); }
  kv_PushedOrigin(const kv_PushedOrigin&) = delete;
  kv_PushedOrigin& operator=(const kv_PushedOrigin&) = delete;
};

class kv_PushedBlend {
 public:
  explicit kv_PushedBlend(int mode) { kv_BlendStack::Push(mode); }
  ~kv_PushedBlend() { kv_BlendStack::Pop(); }
  kv_PushedBlend(const kv_PushedBlend&) = delete;
  kv_PushedBlend& operator=(const kv_PushedBlend&) = delete;
};
