#pragma once

#include <map>
#include <span>

#include "game/story/portraits/portrait_backdrop.h"
#include "game/story/portraits/portrait_effect_type.h"
#include "game/story/portraits/portrait_flash.h"
#include "ui/screens/layer_ui.h"

class Portrait_UI;
class Step_PlayMovie;
class UI_PortraitEntity;
struct PortraitShake;
struct kv_NPCDialogInfoType;
struct kv_StorySceneSequenceListType;

// Plays the pages of a story scene or of an NPC's talk: portraits, backgrounds, effects and sounds, and over them the
// dialogue window. A page is one line of NpcDialogInfo and has its key; 0 is none.
//
// The story layer, which owns it, has all pages built first. Each page's text goes to PortraitCommander, which records
// the tags in it here and pushes what is left into the window. The window then asks the story layer for one page after
// another. That comes here as NextPage(), where the page's effects begin.
class PortraitController final : public kv_CoreLayerUI {
 public:
  enum : int { RIGHT, LEFT, CENTER };  // the slots. A portrait's posType is one more.

  PortraitController();
  ~PortraitController() override;
  void dispose() override;
  void Init();  // forgets all pages, and is ready for the next scene

  // --- Building the pages. One that is there stays as it is. ---

  void SetBackground(std::string_view path) { m_backdrop.setBackground(path); }  // of the whole scene
  void StoryScenePortraitEntity_Push(std::span<const kv_StorySceneSequenceListType> sequence);
  void InteractionUI_PushElement(const kv_NPCDialogInfoType* line);

  // --- What the tags of a page say ---

  using Effect = EPortraitEffectType;
  void SetPortraitEffect(int page, Effect effect, std::string_view value = {});
  // A flash, or a portrait that shakes to both sides; with the second, up and down.
  void SetRenderEffect(int page, Effect effect, const std::vector<double>& values);
  void SetRenderEffect2(int page, Effect effect, const std::vector<double>& values);
  void SetCutScene(int page, std::string_view path) { m_backdrop.setCutScene(page, path); }
  void OnInsertCut(int page) { m_backdrop.switchCutScene(page, true); }
  void OffInsertCut(int page) { m_backdrop.switchCutScene(page, false); }

  // --- Playing. From here on all is about the current page. ---

  void NextPage(int page);

  // They call back once, from an update: when all that the page fades has faded, or at once when that is nothing. A new
  // call takes the place of the one that waits, and a new page drops it.
  void PlayFadeOut(kv_Call<> next);
  void PlayFadeIn(kv_Call<> next);
  void FadeOutNextEvtFncCall() { std::exchange(m_fadeOutNext, nullptr)(); }  // without waiting any more
  void FadeInNextEvtFncCall() { std::exchange(m_fadeInNext, nullptr)(); }
  const kv_Call<>& fadeOutNextEvt() const { return m_fadeOutNext; }
  const kv_Call<>& fadeInNextEvt() const { return m_fadeInNext; }
  void setFadeOutNextEvt(kv_Call<> next) { m_fadeOutNext = std::move(next); }
  void setFadeInNextEvt(kv_Call<> next) { m_fadeInNext = std::move(next); }

  void InitEntityFadeIn();                // the portraits are there at once
  void CurrentPortraitEntityFadeInOff();  // they stay as far as they have faded in
  void PlaySlideOut();                    // which goes on under the next page
  void ExecuteBgmOut();                   // if the page has that
  void ExcutePlayMovie();                 // if plaMov(); the scene goes on below it
  void OnShakePortrait() { m_backdrop.shakeOn(); }
  void OffShakePortrait() { m_backdrop.shakeOff(); }

  bool fadeIn() const { return has(Effect::FADEIN); }
  bool fadeOut() const { return has(Effect::FADEOUT); }
  bool slideOut() const { return has(Effect::SLIDE_OUT); }
  bool isSlidingOut() const;  // it has begun
  bool bBgmOut() const { return has(Effect::BGM_FADE_OUT); }
  bool plaMov() const { return has(Effect::TAG_PLAY_MOVIE); }
  bool nameSignUIOff() const { return valueOf(Effect::NAME_SIGN_OFF) != 0; }
  double StandByFadeInTime() const { return valueOf(Effect::STANDBY_FADE_IN); }  // ms
  double StandByFadeOutTime() const { return valueOf(Effect::STANDBY_FADE_OUT); }

  bool Sepia() const { return m_backdrop.sepia; }
  bool GrayScale() const { return m_backdrop.grayScale; }
  bool Polaroid() const { return m_backdrop.polaroid; }
  void setSepia(bool on) { m_backdrop.sepia = on; }
  void setGrayScale(bool on) { m_backdrop.grayScale = on; }
  void setPolaroid(bool on) { m_backdrop.polaroid = on; }

  // For the window. A new page clears the first two.
  bool _fadeinEntityPlaying = false, Auto = false, FirstLoad = false;

  Portrait_UI* GetPortraitUI() const { return m_window.get(); }

  // --- The frame, from the story layer ---

  void Update(double elapsed) override;  // seconds of the game clock
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;
  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;

 private:
  using Portraits = std::vector<kv_Ref<UI_PortraitEntity>>;
  struct Page {
    bool isBuilt = false;
    Portraits portraits;
    std::map<int, double> effects;
    std::string movie;
    std::vector<double> flash;
  };

  // Both hooks tell nobody of this screen.
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  void destroyWindow();
  void releasePages();

  void buildPage(const kv_NPCDialogInfoType& line, bool isStory);
  void setRenderEffect(int page, Effect effect, const std::vector<double>& values,
                       PortraitShake UI_PortraitEntity::*shake);

  const Page& pageOf(int page) const;  // an empty one for a page that there is not
  const Page& current() const { return pageOf(m_page); }
  bool has(Effect effect) const { return current().effects.contains(effect); }
  double valueOf(Effect effect) const;  // 0 without it

  void resetPage();
  void startFades();
  void startSounds();
  void endFades(int ended);
  void endFadesOfPortraits();
  void leaveMovie();
  Portraits onStage() const;

  kv_Ref<Portrait_UI> m_window;
  kv_Weak<Step_PlayMovie> m_movie;  // that this scene has asked for
  std::map<int, Page> m_pages;
  int m_page = 0, m_previousPage = 0;

  PortraitFade m_fade;  // draws nothing: portraits and background fade by themselves, and this one says when it is over
  bool m_isOutOfPortraits = false, m_isInOfPortraits = false;  // without it, the last portrait does
  kv_Call<> m_fadeOutNext, m_fadeInNext;

  PortraitBackdrop m_backdrop;
  PortraitFlash m_flash;
};
