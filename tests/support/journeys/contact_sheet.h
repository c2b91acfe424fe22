#pragma once

#include <string>
#include <vector>

#include "platform/pictures/bitmap.h"

// Many pictures at one glance, in rows and with their names, as PNG files:
//   ContactSheet sheet;
//   sheet.add("StoreBuy", *robot.picture("StoreBuy"));
//   sheet.save(folder + "/sheet");  // sheet-1.png, sheet-2.png, …
class ContactSheet {
 public:
  void add(std::string name, const platform::Bitmap& picture);
  void save(const std::string& path) const;

 private:
  struct Entry {
    std::string name;
    kv_Ref<platform::Bitmap> small;
  };
  std::vector<Entry> m_entries;
};
