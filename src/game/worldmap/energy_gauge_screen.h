#pragma once

#include "game/menu/menu_screen.h"
#include "game/worldmap/energy_hooks.h"
#include "ui/screens/layer_ui.h"

class kv_TextLabel;

// The gauge of the player's energy, over the towns. While it is there it asks the server for each point that has become
// due, and keeps the HUD's text. What it knows outlives it, so that a change of place loses no time.
class EnergyGage_UI final : public kv_CoreLayerUI, public EnergyGaugeReceiver, public MenuScreen {
 public:
  void onMenu(int) override { PopupAPRecharge(); }
  static void PopupAPRecharge();  // asks whether to fill it up for premium currency

  EnergyGage_UI();

  void SendDemandGageInfo();  // asks the server for all of it
  bool IsFirstSendInfo() const { return m_hasAsked; }
  void setIsFirstSendInfo(bool asked) { m_hasAsked = asked; }

  void SetInitInfo(int coolTime, int current, int maximum, int remainingTime) override;
  void SetChangeApGage(int current, std::uint32_t remainingTime) override;
  void SetGaugeLabel();  // shows what is known
  const std::string& GetRemainTime() const { return m_remainText; }

  void Update(double elapsed) override;

 private:
  void InitializedCall() override;
  void redraw() override;  // the player's status may know better

  void ProcessAPTime(double elapsed, bool isActive);
  void glide(double elapsed);
  void askForPoint();
  void showFull();
  void showCountdown();
  void writeNumbers();
  void writeHud();

  enum class Glide { None, Add, Min };
  Glide m_glide = Glide::None;
  bool m_hasAsked = false;
  std::pair<int, int> m_status;  // energy and maximum, as last told there
  std::string m_remainText;
  kv_Ref<kv_TextLabel> m_time, m_energy, m_maximum;
  kv_Ref<kv_CoreControl> m_timeGroup;
};
