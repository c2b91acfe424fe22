/*
 * Measures a picture by its image size and draws it stretched to a given rectangle, whatever its
 * drawn size is.
 */
#include "game/story/portraits/portrait_picture.h"

#include "render/render_stacks.h"
#include "resource/texture.h"

kv_Point sizeOfPicture(const kv_Resource_Texture* picture) {
  if (!picture || !picture->IsReady()) return {};
  return {double(picture->Core()->ImageWidth()), double(picture->Core()->ImageHeight())};
}

void renderPicture(const kv_Resource_Texture& picture, kv_IRenderer& renderer, const kv_Rectangle& place,
                   bool isMirrored) {
  const kv_Point drawn = picture.DrawnSize();
  if (drawn.x <= 0 || drawn.y <= 0) return;
  const double scale = place.width / drawn.x;
  // A mirrored picture starts at the right edge and is drawn leftwards: with x 100 and width 200,
  // from 300 back to 100.
  const kv_PushedOrigin origin(isMirrored ? place.right() : place.x, place.y);
  kv_MatrixStack::Current().prependScale(isMirrored ? -scale : scale, place.height / drawn.y);
  picture.RenderUV(renderer, 0, 0, 1, 1);
}
