#pragma once

#include "world/maps/environment_file.h"

struct kv_Content;

// The environment of the running scene's map: ambient colour, zoom, foregrounds and sounds.
class kv_WorldEnv {
 public:
  bool Deserialize(const kv_Content& content, std::string path);  // false for anything but XML
  const std::string& Path() const { return m_path; }
  const kv_EnvironmentFile& file() const { return m_file; }

  const std::string& Foreground_First() const { return m_file.foreground; }
  const std::string& Foreground_Second() const { return m_file.foreground2; }
  void CopyToAmbientColor() const;  // of the engine
  double CameraWork_DefaultRate() const;

  void FindTargetEntity();  // looks for the zoom target among the entities in view
  bool IsTargetZoomEnable() const { return m_targetId.has_value(); }
  // The scene calls one of the two in every frame. They set its scale only when it was the other one before, or they
  // would undo the player's own zoom.
  void SetChangeToTargetZoom();
  void SetBackToDefaultZoom();

 private:
  std::string m_path;
  kv_EnvironmentFile m_file;
  std::optional<std::uint32_t> m_targetId;
  bool m_isOnTarget = false;
};
