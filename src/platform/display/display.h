#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "platform/notifier.h"
#include "platform/pictures/bitmap.h"
#include "platform/pictures/bitmap_filters.h"

// The display list: what lies above the engine's picture, a tree of objects that each have a place in their parent.
// The stage paints it into the window, with or without an engine. It also decides what a pointer is aimed at, and which
// field gets what is typed.
namespace platform {

class DisplayContainer;
class DisplayPainter;
class EditField;
class GpuLayer;
class Stage;

class DisplayObject : public Notifier {
 public:
  static inline const kv_EventType<> ADDED_TO_STAGE{"addedToStage"};
  // The left button went down and up on the same object, which is the payload. It hears first, then its ancestors.
  static inline const kv_EventType<DisplayObject*> CLICK{"click"};

  double x = 0, y = 0, scaleX = 1, scaleY = 1;
  double alpha = 1;  // times that of its parents; counts from 0 to 1, and hides from no pointer
  bool visible = true;

  DisplayContainer* parent() const { return m_parent; }
  Stage* stage();               // null while it is on none
  bool isShown();               // on a stage, and visible with all its parents
  Transform2D toStage() const;  // from its own space
  void removeFromParent();      // which may have been its last holder

 protected:
  friend class DisplayContainer;
  // What a pointer at this place, in the object's own space, is aimed at: the object, one inside it, or nothing.
  virtual DisplayObject* targetAt(double px, double py) = 0;
  virtual void show(DisplayPainter&, const Transform2D& /*toStage*/) {}
  virtual void tellAddedToStage() { dispatch(ADDED_TO_STAGE); }
  static bool covers(const kv_Ref<Bitmap>& bitmap, double px, double py);

 private:
  DisplayContainer* m_parent = nullptr;
};

// Its children lie above its own rectangle, the last one on top.
class DisplayContainer : public DisplayObject {
 public:
  void addChild(kv_Ref<DisplayObject> child);  // on top; a present child moves there
  void removeChild(DisplayObject* child);      // nothing when it is no child
  const std::vector<kv_Ref<DisplayObject>>& children() const { return m_children; }
  bool contains(const DisplayObject* object) const;  // itself, a child, or anything below

  // A rectangle at (0, 0). Pointers meet it even when its colour is transparent.
  void fillRect(double width, double height, std::uint32_t argb);
  void fillRect(double width, double height, kv_Ref<Bitmap> tile);  // repeated from the corner, at its own size

 protected:
  ~DisplayContainer() override;
  DisplayObject* targetAt(double px, double py) override;
  void show(DisplayPainter& painter, const Transform2D& place) override;
  void tellAddedToStage() override;

 private:
  std::vector<kv_Ref<DisplayObject>> m_children;
  double m_width = 0, m_height = 0;
  std::uint32_t m_color = 0;
  kv_Ref<Bitmap> m_tile;
};

// Shows a bitmap. Pointers on it are aimed at its parent.
class BitmapView final : public DisplayObject {
 public:
  explicit BitmapView(kv_Ref<Bitmap> shown = nullptr) : bitmap(std::move(shown)) {}
  kv_Ref<Bitmap> bitmap;
  std::optional<Glow> glow;

  double width() const { return bitmap && !bitmap->IsGone() ? bitmap->width() * scaleX : 0; }  // in its parent
  double height() const { return bitmap && !bitmap->IsGone() ? bitmap->height() * scaleY : 0; }

 private:
  DisplayObject* targetAt(double px, double py) override;
  void show(DisplayPainter& painter, const Transform2D& place) override;

  struct Glowing {
    kv_Ref<Bitmap> source;
    unsigned revision = 0;
    Glow glow;
    bool operator==(const Glowing&) const = default;
  } m_glowing;
  kv_Ref<Bitmap> m_withGlow;  // made of that
};

// The root of the display list, as large as the window's picture, which it never scales. Frames and input are its
// notifications (input.h).
class Stage final : public DisplayContainer {
 public:
  static inline const kv_EventType<> ENTER_FRAME{"enterFrame"};

  Stage(int fullScreenWidth, int fullScreenHeight, kv_Ref<GpuLayer> gpuLayer = nullptr);
  int fullScreenWidth() const { return m_width; }
  int fullScreenHeight() const { return m_height; }
  GpuLayer* gpuLayer() const { return m_gpuLayer.get(); }  // null without a window

  DisplayObject* targetOf(double px, double py);  // the topmost visible object there, else the stage

  void frame();  // raises ENTER_FRAME, and shows the list by itself if no listener has presented a picture

  // The mouse, as the input tells it: what it is over, if anything, and its left button.
  void pointAt(DisplayObject* target) { m_pointedAt = target; }
  void press() { m_pressed = m_pointedAt; }
  void release();
  bool isPointedAt(const DisplayObject& object) const { return m_pointedAt.refersTo(&object); }
  bool isPressed(const DisplayObject& object) const { return m_pressed.refersTo(&object); }

  EditField* focus() const;
  void setFocus(EditField* field);  // null: none. The one that loses it is told first

 private:
  ~Stage() override;
  int m_width, m_height;
  kv_Ref<GpuLayer> m_gpuLayer;
  kv_Weak<DisplayObject> m_pointedAt, m_pressed;
  kv_Weak<EditField> m_focus;
};

}  // namespace platform
