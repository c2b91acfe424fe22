/*
 * Reads and writes the world's file and gives accounts their starting state. Files go through
 * load(), which parses them and checks the root, and then read(), which fills the record and
 * throws on what it could not resolve. A starting state may build on another one: loadStart()
 * merges the XML first, so that read() sees a single complete account. World::begin() then puts
 * the person's members back over it.
 */
#include "server/world.h"

#include <pugixml.hpp>
#include <sstream>

#include "data/records/xml_record.h"
#include "platform/files.h"

namespace {

// What it returns has the expected root, so callers use document_element() without a check.
pugi::xml_document load(const std::string& path, std::string_view root) {
  platform::IoError error;
  const auto text = platform::readFile(path, &error);
  if (!text) throw std::runtime_error(path + " cannot be read: " + error.text);
  pugi::xml_document document;
  if (const auto parsed = document.load_buffer(text->data(), text->size()); !parsed)
    throw std::runtime_error(path + " is broken: " + parsed.description());
  if (document.document_element().name() != root) throw std::runtime_error(path + " holds no " + std::string(root));
  return document;
}

template <class Record>
Record read(const pugi::xml_document& document, const std::string& path) {
  kv_Words words;
  // The setting is shared by all kv_Words, so the former value is put back after the read. With
  // it, words without a row are gathered in words.unknown and become an error below.
  const bool kept = std::exchange(kv_Words::keepsUnknown, true);
  Record record;
  kv_XmlIn(document.document_element().internal_object(), words, kv_XmlForm::Saved).read(record);
  kv_Words::keepsUnknown = kept;
  if (words.missingNames()) throw std::runtime_error(path + " needs tables that are not loaded");
  if (!words.unknown.empty())
    throw std::runtime_error(path + " names \"" + words.unknown[0].word + "\", which has no row");
  return record;
}

// Each element changes the one of its name and uid, or the first of its name, and else is new.
pugi::xml_node changedBy(const pugi::xml_node& change, const pugi::xml_node& base) {
  // A change with a uid that the base lacks yields an empty node and is appended; it does not fall
  // back on the first of its name.
  for (const char* const key : {"uid", "FellowUID"})
    if (const pugi::xml_attribute uid = change.attribute(key))
      return base.find_child_by_attribute(change.name(), key, uid.value());
  return base.child(change.name());
}

void overlay(pugi::xml_node base, pugi::xml_node changes) {
  for (const pugi::xml_attribute attribute : changes.attributes()) {
    // Removed first, since append_copy() would add a second attribute of the same name.
    base.remove_attribute(attribute.name());
    base.append_copy(attribute);
  }
  for (const pugi::xml_node child : changes) {
    // The base is searched afresh for each child, including those just appended: two new elements
    // of one name without a uid end up as one.
    if (const pugi::xml_node same = changedBy(child, base)) overlay(same, child);
    else base.append_copy(child);
  }
}

// The members that are not the character's.
constexpr std::tuple PERSON{&Account::m_strName,        &Account::m_vecBillingKey, &Account::m_vecCreditedOrder,
                            &Account::m_strSkipKey,     &Account::m_strViewerId,   &Account::m_nChannel,
                            &Account::m_bAcceptedTerms, &Account::m_bBanned,       &Account::m_nPoints,
                            &Account::m_nAgeBracket,    &Account::m_DailyBonus};

std::string pathOfStart(const std::string& start) { return "sample/server/accounts/" + start + ".xml"; }

// The base may itself be like another, so the chain has to end in a file without the attribute.
// The overlay makes the file nearest to the asked one win.
pugi::xml_document loadStart(const std::string& start) {
  pugi::xml_document own = load(pathOfStart(start), "Account");
  const pugi::xml_attribute like = own.document_element().attribute("like");
  if (!like) return own;
  pugi::xml_document base = loadStart(like.value());
  // Taken out before the overlay, so a guild in the account's own file comes in whole instead of
  // being mixed with the base's.
  base.document_element().remove_child("StartingGuild");  // it has one founder
  overlay(base.document_element(), own.document_element());
  return base;
}

}  // namespace

Account* World::find(std::string_view name) {
  const auto found = std::ranges::find(m_vecAccount, name, &Account::m_strName);
  return found == m_vecAccount.end() ? nullptr : &*found;
}

Account& World::add(const std::string& name, const std::string& start) {
  if (find(name)) throw std::runtime_error("there is an account " + name + " already");
  Account& account = m_vecAccount.emplace_back();
  account.m_strName = name;
  begin(account, start);
  return account;
}

void World::begin(Account& account, const std::string& start) {
  // Read completely before the account is touched: if a file is missing or broken, the account
  // stays as it was.
  Account begun = read<Account>(loadStart(start), pathOfStart(start));
  // Copies each member listed in PERSON from the old state. A new member that belongs to the
  // person must be added there, or this resets it.
  std::apply([&](auto... member) { ((begun.*member = account.*member), ...); }, PERSON);
  CUserData& character = begun.m_User.m_UserBasicInfo;
  // A state whose character has no name yet uses up no uid.
  if (!character.m_wstrUserName.empty()) character.m_ActorBasicInfo.m_uid = newUID();
  account = std::move(begun);
}

World readWorld(const std::string& path) { return read<World>(load(path, "World"), path); }

std::string worldText(const World& world) {
  pugi::xml_document document;
  kv_XmlOut(document.append_child("World").internal_object()).write(world);
  std::ostringstream text;
  document.save(text, "  ");
  return text.str();
}
