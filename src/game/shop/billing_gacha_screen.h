#pragma once

#include <span>
#include <vector>

#include "protocol/records/shop_records.h"
#include "ui/popups/dialog_closer.h"
#include "ui/screens/layer_ui.h"

class kv_ImageLoadable;
struct GachaGoodsData;
struct MissionReward;
struct kv_FellowNPCInfoType;
struct kv_GachaGoodsDetailType;
struct kv_GachaInfoType;

// Presents what a draw has won: for each prize a cut-scene and a popup, and after several a list of all. A tap skips a
// cut-scene, the button and the back key all of them. The premium store opens it with the three lists.
class BillingGacha_UI final : public kv_CoreLayerUI {
 public:
  BillingGacha_UI();

  void SetGachaInfo(const kv_GachaInfoType* gachaInfo) { m_GachaInfo = gachaInfo; }
  void SetCandidateGoodsList(std::span<const kv_GachaGoodsDetailType> goods) { m_VecCandidateGoodsList = goods; }
  void SetRewardGoodsList(const std::vector<CCashItemData>& goods) { m_VecRewardGoodsList = goods; }

  int OnMouseDown(kv_Point point, kv_Mouse& mouse) override;
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  bool isFreeDraw() const;

  // --- One after the other ---

  MissionReward currentThing() const;  // none for one without a row, and past the last
  void presentNext();                  // from the current one on
  void playCutScene(std::size_t step);
  void stopCutScene();
  void skipAll();
  void skipOne();
  void showSkipButton(bool on);

  // --- The popup of a prize ---

  void openGoods();
  void confirmGoods();
  void fillGoods(kv_CoreLayerUI& content) const;
  static void fillFellow(kv_CoreLayerUI& content, const kv_FellowNPCInfoType& row);
  void openDetails();

  // --- The end ---

  void openSummary();
  std::vector<GachaGoodsData> wonRows() const;
  void leave();

  kv_Ref<kv_ImageLoadable> m_picture;
  kv_Ref<kv_CoreControl> m_skip;
  const kv_GachaInfoType* m_GachaInfo = nullptr;
  std::span<const kv_GachaGoodsDetailType> m_VecCandidateGoodsList;
  std::vector<CCashItemData> m_VecRewardGoodsList;
  std::size_t m_CurGoodsOrder = 0;
  unsigned m_cutScene = 0;  // counts them: what an old one still calls is ignored
  int m_GachaSndActiveId = -1;
  kv_DialogCloser m_goods, m_summary;
};
