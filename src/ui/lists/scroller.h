#pragma once

#include <cmath>
#include <optional>
#include <string>

#include "ui/core/control.h"
#include "ui/lists/list_parts.h"
#include "ui/lists/scroll_physics.h"
#include "ui/lists/tween_slot.h"

// Makes two scroll positions of drags and of the wheel: it throws the content on, pulls it back from past an edge and
// snaps it to items. It moves and draws nothing itself; kv_ListControl does, and gives it ranges and steps.
//
// Input only leaves a point, Update makes a position of it, and the juggler runs every movement without a finger.
// Durations are seconds. SCROLL_START and SCROLL_COMPLETE enclose a whole gesture with its throw and its snap;
// SCROLL_ON_BEGIN and SCROLL_ON_END come once for each pull past an edge.
class kv_Scroller : public kv_CoreControl {
 public:
  static constexpr int TYPE = kv_EControlType::SCROLLER;
  static constexpr const char *SCROLL_POLICY_ON = "on", *SCROLL_POLICY_OFF = "off", *SCROLL_POLICY_AUTO = "auto";
  static constexpr const char *SCROLL_BAR_DISPLAY_MODE_FLOAT = "float", *SCROLL_BAR_DISPLAY_MODE_FIXED = "fixed",
                              *SCROLL_BAR_DISPLAY_MODE_NONE = "none";
  static constexpr const char* SCROLLBAR_H_TEMPLATE = "media/ui/bin/common/scrollbar01_h.ui.xml";
  static constexpr const char* SCROLLBAR_V_TEMPLATE = "media/ui/bin/common/scrollbar01_v.ui.xml";

  void dispose() override;

  // --- Settings ---

  // "auto": the axis is dragged only when there is something to scroll.
  std::string horizontalScrollPolicy = SCROLL_POLICY_AUTO, verticalScrollPolicy = SCROLL_POLICY_AUTO;
  std::string scrollBarDisplayMode = SCROLL_BAR_DISPLAY_MODE_FLOAT;
  bool clipContent = true;            // false: a list shows whole rows only, and moves by whole slots
  bool hasElasticEdges = true;        // the content may pass an edge, and comes back
  double elasticity = 0.33;           // the part of a pull past an edge that shows
  bool hasElasticItemEdge = false;    // it comes to rest on a whole item
  double perScroll = 0.5;             // the part of an item from which that is the next one
  double minimumDragDistance = 0.04;  // inches
  double elasticSnapDuration = 0.24;
  std::string throwEase = std::string(kv_Transitions::EASE_OUT);
  double hideScrollBarAnimationDuration = 0.3;
  std::string hideScrollBarAnimationEase = std::string(kv_Transitions::EASE_OUT);
  double pageWidth = 0, pageHeight = 0;

  bool snapScrollPositionToPixels() const { return m_snapsToPixels; }
  void setSnapScrollPositionToPixels(bool snaps);
  void setHorizontalScrollBarSkin(std::string path) { replaceBar(m_horizontal, std::move(path)); }
  void setVerticalScrollBarSkin(std::string path) { replaceBar(m_vertical, std::move(path)); }

  // --- Positions. One outside the range is taken too; one that is not finite is 0. ---

  double horizontalScrollPosition() const { return m_horizontal.position; }
  double verticalScrollPosition() const { return m_vertical.position; }
  void setHorizontalScrollPosition(double position) { setPosition(m_horizontal, position); }
  void setVerticalScrollPosition(double position) { setPosition(m_vertical, position); }
  double minHorizontalScrollPosition() const { return m_horizontal.range.min; }
  double maxHorizontalScrollPosition() const { return m_horizontal.range.max; }
  double minVerticalScrollPosition() const { return m_vertical.range.min; }
  double maxVerticalScrollPosition() const { return m_vertical.range.max; }
  double prevVerticalScrollPosition() const { return m_vertical.previous; }
  int horizontalPageIndex() const { return m_horizontal.page; }
  int verticalPageIndex() const;  // the one that was asked for, from the request on

  bool isScrolling() const { return m_isScrolling; }  // between the two events
  bool isMoving() const { return m_horizontal.movement.isRunning() || m_vertical.movement.isRunning(); }  // by itself

  // Where it is: nothing snaps or completes, and a drag has no effect until the next press.
  void stopScrolling();
  // At once, or with a duration from the next update on. Either request replaces the other.
  void scrollToPosition(double horizontal, double vertical, double duration = 0);
  void scrollToPageIndex(int horizontal, int vertical, double duration = 0);  // at the next update; -1 leaves an axis
  void scrollThrowTo(int steps);  // sideways by whole items, counted from where the last movement was to end

  const kv_PropertyTable& properties() const override;
  void Invalidate(int reason) override;  // only notes it
  void Update(double elapsed) override;
  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;
  int OnMouseWheeling(kv_Point point, kv_Mouse& mouse) override;
  void OnDrag(kv_Point point) override;
  void OnEndDrag() override;

 protected:
  struct Axis {
    double position = 0, previous = 0;  // the second: before the latest change
    kv_ScrollRange range;
    int step = 0;  // from one item to the next; a pull past an edge shows less than that
    int page = 0;
    double throwTarget = NAN;
    kv_TweenSlot movement;
    kv_Ref<kv_Scrollbar> bar;  // from the initialisation on

    bool isDragging = false;  // until the throw that follows has ended
    double touchStart = 0, touchBefore = 0, touch = 0, dragStart = 0;
    kv_VelocitySamples velocities;
  };

  // The reasons that Invalidate has noted.
  struct Invalid {
    bool layout = false, scroll = false, data = false, selected = false, styles = false;
  };

  void InitializedCall() override;
  void DeActivatingCall() override;
  void describeBody(kv_UIRecord& record) override;

  void setPosition(Axis& axis, double position);
  void throwTo(double horizontal = NAN, double vertical = NAN, double duration = 0.5);  // NaN leaves an axis
  void throwToPage(int horizontal = -1, int vertical = -1, double duration = 0.5);
  void throwHorizontally(double velocity) { throwAxis(m_horizontal, velocity); }
  void throwVertically(double velocity) { throwAxis(m_vertical, velocity); }
  void finishScrollingHorizontally() { finish(m_horizontal); }
  void finishScrollingVertically() { finish(m_vertical); }
  void updateHorizontalScrollFromTouchPosition(double x) { followTouch(m_horizontal, x); }
  void updateVerticalScrollFromTouchPosition(double y) { followTouch(m_vertical, y); }
  virtual void startScroll();
  virtual void completeScroll();  // called whenever an axis settles; it ends the scroll when both have
  void ResetScroll();             // ends all movement; a gesture that goes on counts from here

  Axis m_horizontal, m_vertical;
  Invalid m_invalid;

 private:
  struct Request {
    bool isForPages;
    double horizontal, vertical, duration;
  };

  std::array<Axis*, 2> axes() { return {&m_horizontal, &m_vertical}; }
  void replaceBar(Axis& axis, std::string path);
  void runRequest(const Request& request);

  void updateWheel();
  void updateDrag(double ms);
  void startDragIfDue(Axis& axis, const std::string& policy);
  void followTouch(Axis& axis, double touch);
  void endGesture();
  bool restsOnItem(const Axis& axis) const;

  void throwAxis(Axis& axis, double velocity);
  void moveAxis(Axis& axis, double target, double duration);
  void finish(Axis& axis);
  double restingPlace(const Axis& axis) const;

  std::optional<Request> m_request;
  std::optional<int> m_wheelCountdown;  // updates, while the wheel scrolls
  bool m_snapsToPixels = false;
  bool m_isScrolling = false, m_isStopped = false;
  bool m_hasTouchMoved = false;
  bool m_isPastEdge = false;  // one for both axes and all edges
};
