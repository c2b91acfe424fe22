#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "render/color_matrix.h"

namespace pugi {
class xml_node;
}

// The mood of a map: one XML element of any name, and all of it optional. A plain record; kv_WorldEnv puts it to work.
//   <environment zoom="0.9" ambientMask="13" ambientColor="(20 numbers)" foreground="cloud_shadows" foreground2="rain"
//                music="65537" ambience="131073" baseAmbience="131074"
//                targetType="MONSTER" targetCId="wolf_king" targetZoom="0.6"/>
struct kv_EnvironmentFile {
  // While an entity of this kind is in view, the camera takes another zoom.
  struct ZoomTarget {
    int entityType = 0;
    int cid = 0;  // the file may give the name of its row
    double zoom = 1;
  };

  // Takes the attributes that it knows. False when the zoom target cannot be known, which is then left out.
  bool DeserializeXMLs(const pugi::xml_node& element);
  std::string toXml() const;

  std::optional<double> zoom;
  std::uint32_t ambientMask = 0;  // see kv_CoreEngine::AmbientColorMask
  kv_ColorMatrix ambientColor;
  std::string foreground, foreground2;                      // keys of kv_ForeGroundTable
  std::uint32_t music = 0, ambience = 0, baseAmbience = 0;  // sound ids; 0: none
  std::optional<ZoomTarget> target;
};
