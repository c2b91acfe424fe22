#pragma once

#include <string>

#include "data/tables/characters/npc_tables.h"
#include "game/actors/entities/screen_entity.h"

class kv_Resource_Texture;

struct PortraitShake {
  bool isOn = false;
  double power = 0, pixelArea = 0, time = 0;  // swings a second, reach in points, seconds
  double elapsed = 0;
};

// A portrait of a story. It stands on the ground in its slot, or at the side of the screen. Pictures look to the right,
// and are turned round in the right slot.
class UI_PortraitEntity : public UI_ScreenEntity {
 public:
  UI_PortraitEntity(std::uint32_t id, int cid, int entityType, int alliance, std::string name);
  ~UI_PortraitEntity() override;
  bool Create() { return true; }
  void dispose() override;

  const std::string& Name() const { return m_name; }

  // The picture is PORTRAIT_EMOTION.png, or that of Normal; with neither there is none.
  void SetData(const std::string& portrait, PortraitEmotionType emotion);
  void SetBright(int bright) { m_isShadow = bright < 0; }
  void setGround(int y) { m_ground = y; }
  int posType = 0;  // from 1: right, left, centre
  bool IsPosCorner = false;
  bool focusOff = false;  // somebody else speaks

  // --- What it does, in seconds. The first flag says that it will; "Play" starts it, and goes off at its end. ---

  void SetAlpha(double alpha) { m_alpha = alpha; }
  bool FadeIn = false, fadeInPlay = false, fadeOut = false, fadeOutPlay = false;
  double FadeInTime = 0, fadeOutTime = 0;

  // An EPortraitEffectType, or 0; points a second. It comes from outside the screen when it is first shown.
  int slideInType = 0, slideOutType = 0;
  double slideInSpeed = 0, slideOutSpeed = 0;
  bool slideOutPlay() const { return m_isSlidingOut; }
  void startSlideOut();  // if it has one

  PortraitShake shake, shakeDown;  // to both sides; up and down

 protected:
  void InUpdate(double elapsed) override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

 private:
  bool isLoading() const;
  kv_Rectangle home() const;  // where the picture is when nothing moves it
  double wayOut(kv_Point direction) const;
  void slide(double elapsed);
  kv_Point offset() const;

  const std::string m_name;
  kv_Ref<kv_Resource_Texture> m_picture;
  int m_ground = 0;
  bool m_isShadow = false, m_isAway = false;
  double m_alpha = 1;
  bool m_isSlidingOut = false;
  double m_slid = 0;  // points, of the slide that goes on
};
