/*
 * Fills a table with one kv_KindOf entry for each content type that can be loaded, pairing a
 * kv_Resource_Core class with its kv_Resource counterpart, and returns it by value.
 */
#include "world/resource_kinds.h"

#include "effect/seq_resource.h"
#include "model/equip.h"
#include "model/material.h"
#include "model/material_set.h"
#include "model/mesh_ani.h"
#include "model/model.h"
#include "resource/bitmap.h"
#include "resource/collision.h"
#include "resource/movie.h"
#include "resource/raw_texture.h"
#include "resource/texture.h"
#include "sound/sound_resource.h"

kv_ResourceKinds resourceKinds() {
  using Type = kv_ResourceType;
  // The braces value-initialise the table, so a type that gets no line below keeps an empty entry
  // instead of an undefined one.
  kv_ResourceKinds kinds{};
  kinds[Type::BITMAP] = kv_KindOf<kv_Resource_CoreBitmapData, kv_Resource_Bitmap>();
  kinds[Type::TEXTURE] = kv_KindOf<kv_Resource_CoreTexture, kv_Resource_Texture>();
  kinds[Type::RAW_TEXTURE] = kv_KindOf<kv_Resource_CoreRawTexture, kv_Resource_RawTexture>();
  kinds[Type::MATERIAL] = kv_KindOf<kv_Resource_CoreMaterial, kv_Resource_Material>();
  kinds[Type::MOVIE] = kv_KindOf<kv_Resource_CoreMovie, kv_Resource_Movie>();
  kinds[Type::SOUND] = kv_KindOf<kv_Resource_CoreSound, kv_Resource_Sound>();
  kinds[Type::MESHANI] = kv_KindOf<kv_Resource_CoreMeshANI, kv_Resource_MeshANI>();
  kinds[Type::MODEL] = kv_KindOf<kv_Resource_CoreModel, kv_Resource_Model>();
  kinds[Type::MAP_COLLISION] = kv_KindOf<kv_Resource_CoreCollision, kv_Resource_Collision>();
  kinds[Type::MATERIALSET] = kv_KindOf<kv_Resource_CoreMaterialSet, kv_Resource_MaterialSet>();
  kinds[Type::EQUIP] = kv_KindOf<kv_Resource_CoreEquip, kv_Resource_Equip>();
  // ICON copies the entry of TEXTURE, so this line has to stay below the one that fills TEXTURE.
  // Above it, ICON would copy an entry that is still empty.
  kinds[Type::ICON] = kinds[Type::TEXTURE];
  kinds[Type::SEQ_EFF2] = kv_KindOf<kv_Resource_CoreSeqEffect2, kv_Resource_SeqEffect2>();
  return kinds;
}
