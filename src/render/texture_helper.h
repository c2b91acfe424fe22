#pragma once

#include <cstdint>

class kv_TextureProxy;

// Draws into textures, at once and a quad at a time: for pages that many pictures share. The target is one of
// kv_Context3DManager::CreateTextureEmpty. False when a texture is missing or has nothing to draw.
namespace qd_TextureHelper {

// Copies the whole source, alpha included, to this place of the target.
bool Alloc(kv_TextureProxy* target, int dx, int dy, const kv_TextureProxy* source);
// Makes a part of the target transparent again.
bool Free(kv_TextureProxy* target, int dx, int dy, int dw, int dh);
// Draws the source under the current matrix, in pixels of the target.
bool RenderToTexture(kv_TextureProxy* target, const kv_TextureProxy* source, int eBlendMode);
// Blends transparent pixels into a part of the target. The colour never reaches them: the program reads none.
bool FillRectToTexture(kv_TextureProxy* target, int dx, int dy, int dw, int dh, std::uint32_t color, int eBlendMode);

// The same two into the back buffer, which has this size.
bool DbgRender(int screenWidth, int screenHeight, const kv_TextureProxy* source, int eBlendMode);
bool FillRect(int screenWidth, int screenHeight, int dx, int dy, int dw, int dh, std::uint32_t color, int eBlendMode);

}  // namespace qd_TextureHelper
