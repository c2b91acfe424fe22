#pragma once

#include "game/shop/cash_shop_helper.h"
#include "ui/popups/dialog_closer.h"

// The purchase of a pack of premium currency, from the tap to its outcome: a row of questions, then the payment that
// the platform knows. There is one at a time, and it outlives tile and store. While it awaits an answer or the phone's
// store, another tap does nothing; while it only asks, another tap takes its place.
class PackPurchase final : public kv_IBase {
 public:
  static void begin(const ProductInfo& pack);
  static void reset();  // as at the start of the program

  explicit PackPurchase(ProductInfo pack) : m_pack(std::move(pack)) {}

 private:
  // In their order. Each leads on to the next.
  void askOperatorPoints();
  void confirmPlatform();
  void checkLimit();
  void confirmPoints();
  void suggestLoginOnPc();
  void checkAge();
  void askForAge();
  void confirmAge(int bracket);
  void pay();
  void payInStore();

  void suggestLogin(kv_Call<> next);
  qd_CashShopHelper::CheckCalls onChecked(kv_Call<> no);
  void ask(const std::string& question, std::uint32_t yes, kv_Call<> onYes, std::uint32_t no,
           std::string_view content = kv_PopupManager::E_CONTENT_SKIN_COMMON_1);
  template <class... Args, class F>
  kv_Call<Args...> awaited(F then);  // what may come until then is no new purchase
  static void end();                 // late answers do nothing any more

  const ProductInfo m_pack;
  kv_DialogCloser m_question;
  bool m_isAwaiting = false;
};
