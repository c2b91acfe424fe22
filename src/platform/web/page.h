#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "objects/call.h"
#include "platform/display/box.h"
#include "platform/pictures/bitmap.h"
#include "platform/web/page_script.h"

namespace platform::web {

class PageDocument;
class PageFiles;

// One page with its files, input fields and scripts. Places are pixels from its top-left corner.
class Page final : public kv_IBase {
 public:
  static constexpr std::size_t MOST_BYTES = 1 << 20;

  // Only an interactive page has scripts and fields.
  Page(std::string html, std::string address, bool isInteractive);

  kv_Call<const std::string&> onNavigate;  // with a link's or a script's address, as it is written

  // Does nothing unless the size is another or a file has come. This and draw() give false when the page is too much
  // for the client: it stays empty from then on.
  bool layOut(int width, int height);
  const std::string& failure() const { return m_failure; }
  unsigned revision() const { return m_revision; }  // another one after each layout

  // These answer from the last layout.
  int height() const;
  std::string base() const;
  bool draw(Pixels& pixels, int scrolled);
  std::optional<Box> boxOf(const std::string& selector) const;  // of the first element that it finds
  std::optional<Box> anchor(const std::string& name) const;

  struct Field {
    kv_Ref<EditField> editor;
    Box box;  // empty when it does not show
  };
  const std::vector<Field>& fields() const { return m_fields; }

  void runScripts();
  void click(int x, int y, int scrolled);

 private:
  ~Page() override;
  void read();
  void placeFields();
  void giveUp();

  std::string m_html, m_address, m_failure;
  bool m_isInteractive;
  int m_width = 0, m_height = 0;
  bool m_mustRead = true, m_mustLayOut = true;
  unsigned m_revision = 0;
  double m_standstill = 0;  // seconds that it has cost
  kv_Ref<PageFiles> m_files;
  std::unique_ptr<PageDocument> m_document;
  std::vector<Field> m_fields;  // in the order of the text; they outlast a new reading of it
  std::unique_ptr<PageScript> m_script;
};

}  // namespace platform::web
