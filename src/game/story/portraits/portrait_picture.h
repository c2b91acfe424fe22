#pragma once

#include "base/maths/geometry.h"

class kv_IRenderer;
class kv_Resource_Texture;

// Pictures as large as their files have them, whatever size the graphics processor keeps them in.

kv_Point sizeOfPicture(const kv_Resource_Texture* picture);  // 0 while there is none to draw
void renderPicture(const kv_Resource_Texture& picture, kv_IRenderer& renderer, const kv_Rectangle& place,
                   bool isMirrored = false);
