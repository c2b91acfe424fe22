#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "objects/ref.h"
#include "platform/loop.h"

// The slots. Their numbers stand in players' files: add at the end only. The key is 0 unless the line names one.
struct kv_StorageType {
  enum : int {
    E_STORAGE_TYPE_UNDEFINED = -1,
    E_STORAGE_TYPE_IS_NOT_FIRST_LAUNCHER,  // 1 once the launcher has been tapped through
    E_STORAGE_TYPE_DEVICE_KEY,             // the token for push notifications
    E_STORAGE_TYPE_DEV_CASH_ID,            // as typed into the login form
    E_STORAGE_TYPE_DEV_CASH_PW,            // stays empty: the password is among the secrets
    E_STORAGE_TYPE_ACHIVEMENT_NEW,         // by achievement: "y"
    E_STORAGE_TYPE_STORY_STATE,            // stories of cleared missions are shown; true when absent
    E_STORAGE_TYPE_PUSH_STATE,             // true when absent
    E_STORAGE_TYPE_FISHING_NEW_CATCH,      // by fish
    E_STORAGE_TYPE_FISHING_NEW_RECORD,     // by fish
    E_STORAGE_TYPE_FISHING_STATE,          // by fishing place: "new" or "play"
    E_STORAGE_TYPE_MISSION_STATE,          // by mission: "new", "play" or "clear"
    E_STORAGE_TYPE_WORLDMAP_SPOT_STATE,    // by spot: "open"
    E_STORAGE_TYPE_SOUND_BGM,              // a volume from 0 to 1, and 0 while switched off; by 1: the one to return to
    E_STORAGE_TYPE_SOUND_STATE_BGM,        // its switch
    E_STORAGE_TYPE_SOUND_SE,
    E_STORAGE_TYPE_SOUND_STATE_SE,
    E_STORAGE_TYPE_SOUND_VOICE,
    E_STORAGE_TYPE_SOUND_STATE_VOICE,
    E_STORAGE_TYPE_OPTION_RENDERING_USER_MAX,
    E_STORAGE_TYPE_OPTION_RENDERING_QUALITY,
    E_STORAGE_TYPE_CRAFT_NEW,            // by building
    E_STORAGE_TYPE_CRAFT_RECIPE_NEW,     // by recipe
    E_STORAGE_TYPE_CLASS_CHANGE_NEW,     // by class change: the same id, once the player was told
    E_STORAGE_TYPE_GIFT_RECV_TIME,       // of the newest gift seen, in seconds
    E_STORAGE_TYPE_GUILD_MEMBER_NEW,     // by member
    E_STORAGE_TYPE_ANE_GPG_LOGIN_CHECK,  // a sign-in to the store's game service was tried
    E_STORAGE_TYPE_ANE_IOS_INVENTORY,    // reserved for pending purchases
    E_STORAGE_TYPE_GACHA_NEW             // by cash item
  };
};

// A purchase in the phone's store that is not settled yet.
struct db_VirtualInveotory {
  std::string BillingSessionKey, transactionId, receipt;
  bool operator==(const db_VirtualInveotory&) const = default;
};

// What belongs to the device and not to the account: settings and "new" marks, by slot and key. All is read from
// memory. The file is written a second after the first change, in the background and at exit; of a damaged one, what
// stands before the damage is kept.
class kv_LocalStorage final : public kv_IBase {
 public:
  static constexpr char PATH[] = "app-storage:/ldb.dat";
  using Purchases = std::vector<db_VirtualInveotory>;
  using Value = std::variant<std::string, double, std::int32_t, bool, Purchases>;  // integers are saved as reals

  static kv_LocalStorage& INST();  // the first use reads the file
  static void reset();             // saves what is due; the next use reads the file again

  kv_LocalStorage();
  void dispose() override;  // without saving

  // False, and nothing changes, for what the file cannot hold: a text of over 65535 bytes, over 32767 purchases.
  bool Set(std::uint32_t type, std::uint32_t key, Value value);
  void Free(std::uint32_t type, std::uint32_t key);

  bool Has(std::uint32_t type, std::uint32_t key) const { return Get(type, key) != nullptr; }
  const Value* Get(std::uint32_t type, std::uint32_t key) const;  // null when absent
  // Nothing, too, for a value of another kind.
  std::optional<double> GetNumber(std::uint32_t type, std::uint32_t key = 0) const;
  std::optional<bool> GetBoolean(std::uint32_t type, std::uint32_t key = 0) const;
  std::optional<std::string> GetText(std::uint32_t type, std::uint32_t key = 0) const;

  void Invalidate();  // a save is due
  void Flush();       // now. One that fails stays due, for the next change or the exit.

 private:
  void load();
  std::string fileBytes() const;

  std::map<std::uint32_t, std::map<std::uint32_t, Value>> m_store;
  platform::Timer m_saveTimer{1000, 1};
  bool m_isDue = false;
};
