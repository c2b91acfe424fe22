// Screens from their layouts, which sample/asset/layouts/README.md describes. Each document is expanded (expand.h),
// understood (node.h), measured and placed (arrange.h), checked (checks.h) and saved (draft.h).

#include <fmt/format.h>

#include <deque>

#include "forge/format.h"
#include "forge/io.h"
#include "forge/layouts/arrange.h"
#include "forge/layouts/checks.h"
#include "forge/layouts/draft.h"
#include "forge/layouts/expand.h"

namespace layouts {

namespace {

// All documents of one run. One that fails does not keep the others from telling their faults.
class Workshop {
 public:
  // Relies on the order of the fields: m_files has to exist before m_skin is made from its first
  // file, and m_skin before m_supplies. A fault in the skin's blocks is not gathered but leaves
  // the constructor.
  Workshop(const std::string& skin, const std::string& folder)
      : m_folder(folder), m_skin(m_files.emplace_back(skin)), m_supplies(m_skin, folder) {
    addBlocks(m_files.front(), m_skinBlocks);
  }

  void readFolder(const std::string& source) {
    for (const auto& [name, isFolder] : platform::listFolder(source)) {
      const std::string path = source + "/" + name;
      if (isFolder) readFolder(path);
      else if (name.ends_with(".layout.xml")) attempt([&] { readFile(m_files.emplace_back(path)); });
      else if (name.ends_with(".xml") && name != "skin.xml") m_faults.push_back(path + ": name it NAME.layout.xml");
    }
  }

  void write() {
    // All are laid out before one is saved, because a list may still change the input of a piece
    // that was arranged earlier. Sound documents are saved even if others have faults, but the
    // supplies are written only when there are none.
    for (auto& [file, document] : m_documents) layOut(document);
    for (auto& [file, document] : m_documents)
      if (document.state == Document::ARRANGED) attempt([&, &document = document] { save(document.node); });
    if (!m_faults.empty()) throw std::runtime_error(fmt::format("{}", fmt::join(m_faults, "\n")));
    m_supplies.write();
  }

 private:
  struct Document {
    // FAILED comes first, so a document whose reading throws simply stays in it.
    enum State { FAILED, READ, BEING_ARRANGED, ARRANGED } state = FAILED;
    Origin origin;
    Node node;
  };
  struct FailsWithAnother {};  // whose fault has been told

  // Returns whether the work came through. A message that is already listed is not added again,
  // and exceptions of other types pass through.
  template <class Work>
  bool attempt(Work work) {
    try {
      return work(), true;
    } catch (const SourceFile::Error& error) {
      if (!std::ranges::count(m_faults, error.what())) m_faults.push_back(error.what());
    } catch (const FailsWithAnother&) {
    }
    return false;
  }

  void readFile(const SourceFile& file) {
    // A copy, so that a file's blocks hold for its own documents only. They are added before a
    // document is read, so a block may stand below its use.
    Blocks blocks = m_skinBlocks;
    addBlocks(file, blocks);
    for (const pugi::xml_node element : file.root().children())
      if (element.name() != std::string_view("block")) attempt([&] { readDocument({&file, element}, blocks); });
  }

  void readDocument(const Origin& origin, const Blocks& blocks) {
    const std::string kind = origin.element.name(), file = origin.element.attribute("file").value();
    if (kind != "screen" && kind != "piece") origin.fail("<layouts> holds <screen>, <piece> and <block>");
    // Code asks for documents in lower case.
    if (file.empty() || file.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789_-/") != file.npos)
      origin.fail("a document needs a file, in lower case and without an ending: file=\"popup/common_pop\"");
    // Entered before it is understood: if that throws, the name is still known as FAILED, and its
    // hosts do not claim that no piece has the file.
    const auto [entry, isNew] = m_documents.try_emplace(file, Document{.origin = origin});
    if (!isNew) origin.fail(fmt::format("there is a document {} already, at {}", file, entry->second.origin.place()));
    entry->second.node = understand(expand(origin, blocks), m_skin);
    entry->second.state = Document::READ;
  }

  void layOut(Document& document) {
    // Each document is arranged once. hostedBy may call this early for a piece it needs, and the
    // later call from write then returns here.
    if (document.state != Document::READ) return;
    document.state = Document::BEING_ARRANGED;
    const bool isSound = attempt([&] {
      lookUpSizes(document.node);
      arrange(document.node, m_ruler);
      check(document.node);
    });
    document.state = isSound ? Document::ARRANGED : Document::FAILED;
  }

  // Needs the size of each hosted piece, so it lays those out first through hostedBy. A document's
  // own `of` is its file and names no host's piece.
  void lookUpSizes(Node& node) {
    if (node.kind == Kind::ICON) node.natural.fill(node.of.empty() ? 64 : sideOfIcon(node));
    else if (!node.isDocument() && !node.of.empty()) node.natural = hostedBy(node).size;
    for (Node& child : node.children) lookUpSizes(child);
  }

  int sideOfIcon(const Node& icon) {
    return icon.origin.at([&] { return m_supplies.icon(icon.of).side; });
  }

  // A list selects only rows that take input.
  Node& hostedBy(const Node& host) {
    const auto found = m_documents.find(host.of);
    if (found == m_documents.end()) host.fail("is of " + host.of + ", and no <piece> has that file");
    Document& hosted = found->second;
    // Asked before layOut, which would return at once in this state. If a hosts b and b hosts a,
    // the search ends here instead of using an unfinished size.
    if (hosted.state == Document::BEING_ARRANGED) host.fail("is of " + host.of + ", which it lies in");
    layOut(hosted);
    if (hosted.state == Document::FAILED) throw FailsWithAnother();
    if (hosted.node.kind != Kind::PIECE)
      host.fail("is of a <screen>, which aligns itself in the view: make it a <piece>");
    // Changes the piece itself, for all its hosts. An input that is already set, even to false,
    // stays.
    if (host.kind == Kind::LIST) hosted.node.input = hosted.node.input.value_or(true);
    return hosted.node;
  }

  void save(const Node& document) {
    writeOrThrow(m_folder + "/" + keyOfDocument(document.of), finish(draft(document, m_skin, m_supplies), document));
  }

  const std::string m_folder;
  // A deque, because origins keep pointers to the files, and adding at its end moves none of them.
  std::deque<SourceFile> m_files;
  const Skin m_skin;
  Supplies m_supplies;
  Blocks m_skinBlocks;
  Ruler m_ruler;
  std::map<std::string, Document> m_documents;
  std::vector<std::string> m_faults;
};

}  // namespace

}  // namespace layouts

// Needs at least one source, and the first one holds the skin. A document in a later source does
// not replace one with the same file; that is a fault.
void forgeLayouts(std::span<const std::string> sources, const std::string& folder) {
  layouts::Workshop workshop(sources.front() + "/skin.xml", folder);
  for (const std::string& source : sources) workshop.readFolder(source);
  workshop.write();
}
