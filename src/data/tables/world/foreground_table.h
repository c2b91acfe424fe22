#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "data/enums/enumeration.h"

namespace pugi {
class xml_node;
}

// The pictures that a map lays over its entities, by key. Each is one element below the root of the table's file:
//   <Foreground Type="OnMapFloating" Key="cloud_shadows" Texture="media/foreground/clouds.png"
//               Alpha="0.3" BlendMode="Multiply" DriftX="12" DriftY="4" Factor="1.2"/>
// Type, Key and Texture must be there.

KV_ENUM(kv_ForegroundType, None, OnScreen, OnMapTiling, OnMapFloating, OnScreenFit);

struct kv_ForeGround_Core {
  explicit kv_ForeGround_Core(kv_ForegroundType type) : m_Type(type) {}
  virtual ~kv_ForeGround_Core() = default;
  virtual bool DeserializeXMLs(pugi::xml_node element);

  const kv_ForegroundType m_Type;
  std::string m_Key, m_Texture;
  double m_fAlpha = 1;
  std::string m_BlendMode = "Normal";   // a name of kv_BlendMode, unchecked
  double m_fDriftX = 0, m_fDriftY = 0;  // pixels a second
};

// Stretched over the view.
struct kv_ForeGround_OnScreen : kv_ForeGround_Core {
  kv_ForeGround_OnScreen() : kv_ForeGround_Core(kv_ForegroundType::OnScreen) {}
};

// Covers the view in its own proportions.
struct kv_ForeGround_OnScreenFit : kv_ForeGround_Core {
  kv_ForeGround_OnScreenFit() : kv_ForeGround_Core(kv_ForegroundType::OnScreenFit) {}
};

// Repeated over the map.
struct kv_ForeGround_OnMapTiling : kv_ForeGround_Core {
  kv_ForeGround_OnMapTiling() : kv_ForeGround_Core(kv_ForegroundType::OnMapTiling) {}
};

// Repeated over the map, and moves at a pace of its own when the camera does.
struct kv_ForeGround_OnMapFloating : kv_ForeGround_Core {
  kv_ForeGround_OnMapFloating() : kv_ForeGround_Core(kv_ForegroundType::OnMapFloating) {}
  bool DeserializeXMLs(pugi::xml_node element) override;

  double m_fFactor = 1;  // of the camera's way: 1 lies on the map, 0 stays with the view
};

class kv_ForeGroundTable {
 public:
  static kv_ForeGroundTable& INST();

  // Starts anew, so the entries from before are gone. Elements of an unknown type are skipped. A damaged entry or a
  // key that comes twice ends it with false, and the entries before that stay.
  bool Load(std::string_view path);
  bool DeserializeXMLs(pugi::xml_node root);
  bool SerializeXMLs(pugi::xml_node root) const;  // false: the client writes none
  void dispose() { m_entries.clear(); }

  const kv_ForeGround_Core* Find(std::string_view key) const;
  void ForEach(const std::function<bool(const kv_ForeGround_Core&)>& goOn) const;
  const std::string& GetURL() const { return m_path; }  // of the last file that was read as a whole

 private:
  std::map<std::string, std::unique_ptr<kv_ForeGround_Core>, std::less<>> m_entries;
  std::string m_path;
};
