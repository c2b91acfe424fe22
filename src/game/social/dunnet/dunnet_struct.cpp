/*
 * Fills the social service's records from single entries of its answers. Each constructor or Set
 * method hands `take` a table that pairs keys of the entry with the addresses of fields, and
 * `take` copies each value as text or as a number, depending on the field's type. What such a
 * table can't express, like a substitute icon, an optional time or a flag with two spellings, is
 * worked out right after it. The lookup of reward types at the end stands apart and uses no entry.
 */
#include "game/social/dunnet/dunnet_struct.h"

#include <variant>

#include "data/enums/item_types.h"
#include "files/path_helper.h"

namespace {

// One row of the table. The type of the address picks the alternative, so a field that is neither
// a std::string nor an int doesn't compile here and has to be read separately, as created_at is.
struct Member {
  const char* name;
  std::variant<std::string*, int*> target;
};

// Writes through the pointers at once and keeps none of them, so a constructor may pass the fields
// of its unfinished object. Each listed field is assigned even if the entry lacks its key, so a
// record that is filled again keeps no old value in them.
void take(const kv_WebValue& entry, std::initializer_list<Member> members) {
  for (const auto& [name, target] : members) {
    const kv_WebValue value = entry[name];
    // get_if gives the address of the stored pointer, hence the two stars, or null for an int
    // field. As there are just two alternatives, the std::get below then can't throw.
    if (const auto text = std::get_if<std::string*>(&target)) **text = value.text();
    else *std::get<int*>(target) = value.integer();
  }
}

}  // namespace

namespace DunnetStruct {

DunnetFriend::DunnetFriend(const kv_WebValue& entry) {
  take(entry, {{"unique_id", &unique_id},
               {"nickname", &nickname},
               {"labelname", &labelname},
               {"memo", &memo},
               {"privacy", &privacy},
               {"icon", &icon},
               {"icon_s", &icon_s},
               {"comment", &comment},
               {"attribute", &attribute},
               {"alive", &alive},
               {"accord_at", &accord_at},
               {"update_at", &update_at},
               {"message", &message},
               {"status", &status},
               {"request_at", &request_at}});
  // Without a small icon in the entry, its address is made from the large one: "a/00011/b.png"
  // gives "a/00012/b.png". Only the first match is replaced, and an address without that part is
  // taken as it is. This has to follow `take`, which sets both fields.
  if (!icon_s.empty()) return;
  constexpr std::string_view LARGE = "/00011/", SMALL = "/00012/";
  icon_s = icon;
  if (const auto found = icon_s.find(LARGE); found != icon_s.npos) icon_s.replace(found, LARGE.size(), SMALL);
}

DuntalkGroup::DuntalkGroup(const kv_WebValue& entry) {
  take(entry, {{"id_type", &id_type},
               {"id", &id},
               {"status", &status},
               {"visible", &visible},
               {"group_name", &group_name},
               {"group_skin_id", &group_skin_id},
               {"owner_unique_id", &owner_unique_id},
               {"owner_nickname", &owner_nickname},
               {"owner_icon", &owner_icon},
               {"last_chat_id", &last_chat_id},
               {"read_chat_id", &read_chat_id},
               {"member_total", &member_total},
               {"member_limit", &member_limit},
               {"updated_at", &updated_at}});
}

DuntalkChat::DuntalkChat(const kv_WebValue& entry) {
  take(entry, {{"chat_id", &chat_id},
               {"unique_id", &unique_id},
               {"nickname", &nickname},
               {"icon", &icon},
               {"chat_type", &chat_type},
               {"message", &message},
               {"stamp_id", &stamp_id},
               {"stamp", &stamp},
               {"stamp_comment", &stamp_comment},
               {"image", &image},
               {"image_pixel_size", &image_pixel_size},
               {"position", &position},
               {"platform_id", &platform_id},
               {"content_id", &content_id}});
  // An absent time must stay nullopt rather than become "": LongChatTextSplit marks its lines of
  // text by nullopt and the line that ends a message by a value.
  if (entry["created_at"].isPresent()) created_at = entry["created_at"].text();
}

// The key "category" fills ranking_category. The number is kept as sent, even outside the Category
// enum, and forEachRanking compares it with the category it wants.
DunnetRanking::DunnetRanking(const kv_WebValue& entry) {
  take(entry, {{"ranking_id", &ranking_id},
               {"ranking_name", &ranking_name},
               {"ranking_type", &ranking_type},
               {"category", &ranking_category},
               {"comment", &comment},
               {"start_at", &start_at},
               {"end_at", &end_at},
               {"json", &json}});
}

DunnetRankingDetail::DunnetRankingDetail(const kv_WebValue& entry) {
  take(entry,
       {{"unique_id", &unique_id}, {"nickname", &nickname}, {"icon", &icon}, {"order", &order}, {"score", &score}});
}

DunPointItem::DunPointItem(const kv_WebValue& entry) {
  take(entry, {{"content_id", &content_id},
               {"item_id", &item_id},
               {"alive", &alive},
               {"name", &name},
               {"type", &type},
               {"id", &id},
               {"amount", &amount},
               {"point", &point},
               {"daily_limit", &daily_limit},
               {"remaining", &remaining},
               {"start_at", &start_at},
               {"end_at", &end_at},
               {"created_at", &created_at},
               {"updated_at", &updated_at},
               {"updated_by", &updated_by}});
}

DunPointHistory::DunPointHistory(const kv_WebValue& entry) {
  take(entry, {{"item_id", &item_id}, {"point", &point}, {"amount", &amount}, {"created_at", &created_at}});
}

void DunnetAchievement::SetAchievemtinfo(const kv_WebValue& entry) {
  take(entry, {{"achievement_id", &achievement_id},
               {"content_id", &content_id},
               {"content_fullname", &content_fullname},
               {"achievement_text", &achievement_text},
               {"achievement_detail", &achievement_detail},
               {"icon_url", &icon_url},
               {"difficulty", &difficulty},
               {"indefinite_flag", &indefinite_flag},
               {"start_at", &start_at},
               {"end_at", &end_at}});
  // The flag may come as a number or as the word "true", in lower case; either way it is stored as
  // 1 or 0.
  bit = entry["bit"].integer() != 0 || entry["bit"].text() == "true";
}

void DunnetDownloadUrl::SetUrlinfo(const kv_WebValue& entry) {
  take(entry, {{"content_id", &content_id}, {"platform_id", &platform_id}, {"dl_url", &dl_url}});
}

DunnetResource::DunnetResource(const kv_WebValue& entry) {
  take(entry, {{"resource_id", &resource_id},
               {"resource_category_id", &resource_category_id},
               {"resource_type", &resource_type},
               {"url", &url}});
}

}  // namespace DunnetStruct

// The input is lowered before the search, so "Coupon" and "coupon" both find PresentType::Coupon.
// A new key has to be in lower case here, or it would never match.
int DunnetRewardTypeToPresentTypeTable::Find(std::string_view rewardType) const {
  static const std::map<std::string, PresentType> types = {{"item", PresentType::Item},
                                                           {"fellow", PresentType::Fellow},
                                                           {"coupon", PresentType::Coupon},
                                                           {"brem", PresentType::Brem},
                                                           {"dragon_crystal", PresentType::VudezeDurozud},
                                                           {"friend_point", PresentType::FriendPoint}};
  const auto found = types.find(qd_PathHelper::ToLower(rewardType));
  return found == types.end() ? int(PresentType::None) : int(found->second);
}
