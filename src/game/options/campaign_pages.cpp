/*
 * Builds the two campaign pages by cutting an HTML template at fixed marks and joining the pieces
 * again with the campaigns' texts and some script. A reader walks the template from front to back,
 * so the marks must stand in the order in which they are asked for. A mark that is not found is
 * only remembered at first; the finished check then gives back the untouched template. The scripts
 * answer a tap by setting window.location to a "parameter" text.
 */
#include "game/options/campaign_pages.h"

#include <fmt/format.h>

#include "data/constants/const_vars.h"
#include "files/file_helper.h"
#include "game/fillers/calendar.h"
#include "objects/client_state.h"

using V = kv_ConstVars;

namespace {

constexpr int MOST_CAMPAIGNS = 200;  // a server may send thousands, and the client stands still while it lays them out

// Reads a page from front to back, and notes when it lacks what is looked for.
class Reader {
 public:
  explicit Reader(std::string_view page) : m_rest(page) {}

  std::string_view upTo(std::string_view mark) { return take(m_rest.find(mark)); }
  std::string_view through(std::string_view mark) {
    const std::size_t found = m_rest.find(mark);
    return take(found == m_rest.npos ? found : found + mark.size());
  }
  // A failed find arrives as npos, which is longer than any text: nothing is taken, the place
  // stays, and isWhole() is false from then on. Callers can therefore read on and check once at
  // the end.
  std::string_view take(std::size_t length) {
    if (length > m_rest.size()) m_isWhole = false, length = 0;
    const std::string_view taken = m_rest.substr(0, length);
    m_rest.remove_prefix(length);
    return taken;
  }
  std::string_view rest() { return take(m_rest.size()); }
  std::string_view ahead() const { return m_rest; }
  bool isWhole() const { return m_isWhole; }

 private:
  // A view into the caller's text, as are the pieces handed out, so that text must outlive them
  // all.
  std::string_view m_rest;
  bool m_isWhole = true;
};

// Five characters that mean something in HTML become numeric references, so a title cannot break
// the markup around it: the less-than sign is written as number 60. The bytes of UTF-8 letters
// never match and pass unchanged.
std::string escaped(std::string_view text) {
  std::string safe;
  for (const char c : text)
    if (std::string_view("&<>\"'").find(c) != std::string_view::npos) safe += fmt::format("&#{};", int(c));
    else safe += c;
  return safe;
}

// Empty means "not loaded yet", so a file without any text is read again at each call.
const std::string& load(std::string& cached, const std::string& file) {
  if (cached.empty()) cached = qd_FileHelper::Load_UTF(file).value_or("");
  return cached;
}

}  // namespace

std::string HtmlStringHelper::listPage(std::string_view form, const kv_List<CCampaignData>& campaigns) {
  Reader page(form);
  std::string html(page.through(V::HTMLSTRINGHELPER_STR_HTML_CAMPAGINCODELISTDIV));
  // Whatever lies between the list's opening and the sample row is passed over, not copied.
  page.upTo(V::HTMLSTRINGHELPER_STR_HTML_CAMPAGINCODEEVENTSTART);
  Reader row(page.through(V::HTMLSTRINGHELPER_STR_HTML_CAMPAGINCODEEVENTEND));
  // These are initialised from left to right, so each piece starts where the one before it
  // stopped.
  const std::string_view name = row.through(V::HTMLSTRINGHELPER_STR_HTML_CAMPAGINCODEEVENTNAME), quote = row.take(1),
                         beforeTitle = row.upTo(V::HTMLSTRINGHELPER_STR_HTML_CAMPAGINCODETITLE);
  row.through(V::HTMLSTRINGHELPER_STR_HTML_CAMPAGINCODETITLE);
  const std::string_view beforeDate = row.upTo(V::HTMLSTRINGHELPER_STR_HTML_CAMPAGINCODEDATE);
  row.through(V::HTMLSTRINGHELPER_STR_HTML_CAMPAGINCODEDATE);
  if (!page.isWhole() || !row.isWhole()) return std::string(form);

  const std::string_view end = row.rest();
  std::string functions;
  for (int number = 0; const CCampaignData& campaign : campaigns) {
    if (number == MOST_CAMPAIGNS) break;
    // Raised before use, so rows count from 1: the first calls loadCampaginContents1() and goes to
    // campaginlist_1.
    const std::string function = fmt::format("loadCampaginContents{}()", ++number);
    html += fmt::format("{}{} onClick='{}'{}{}{}{}{}\n", name, quote, function, beforeTitle,
                        escaped(campaign.m_wstrTitle), beforeDate, utcDate(campaign.m_nExpiredDate), end);
    functions += fmt::format("function {}{{window.location.href ='parameter=campaginlist_{}';}}\n", function, number);
  }
  // The template's text after the sample row is dropped, and the page is closed here instead.
  return html + "<SCRIPT>" + functions + "</SCRIPT>\n</body></html>";
}

std::string HtmlStringHelper::contentsPage(std::string_view form) {
  Reader page(form);
  std::string html(page.through(V::CAMPAGINCODEHELPER_STR_BUTTON_NAME));
  // A second reader looks ahead for the input's name, because page must still copy the same
  // stretch below.
  Reader input(page.ahead());
  input.through(V::CAMPAGINCODEHELPER_STR_NAME);
  input.take(1);
  std::string_view name = input.upTo(" ");
  if (!name.empty()) name.remove_suffix(1);  // the quote

  html += page.through(V::CAMPAGINCODEHELPER_STR_BUTTON);
  html += page.through(" ");
  html += "onclick='SendCode()' ";
  html += page.through(V::CAMPAGINCODECONTENTSBACK_BUTTON);
  html += page.upTo(V::CAMPAGINCODEHELPER_STR_NAME);
  html += "onclick=' BackPage()'";
  html += page.upTo(V::CAMPAGINCODEHELPER_STR_SCRIPT);
  // The mark itself is not copied; the script below takes its place.
  page.through(V::CAMPAGINCODEHELPER_STR_SCRIPT);
  html += fmt::format(
      "<SCRIPT>function SendCode(){{ window.location.href = 'parameter_code=' + "
      "document.getElementsByName('{}')[0].value;}}function BackPage(){{window.location.href "
      "='parameter=back';}}</SCRIPT>",
      name);
  html += page.rest();
  return page.isWhole() && input.isWhole() ? html : std::string(form);
}

const std::string& HtmlStringHelper::_campaginListHtmlFrome() {
  static std::string& cached = kv_ClientState<std::string>();
  return load(cached, V::HTMLSTRINGHELPER_CAMPAGINLIST);
}

const std::string& HtmlStringHelper::HtmlCampaginString() {
  static std::string& cached = kv_ClientState<std::string>();
  return load(cached, V::HTMLSTRINGHELPER_CAMPAGINLISTDETAILINFO);
}
