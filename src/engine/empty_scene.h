/*
 * Answers the scene interface with neutral defaults, so that a derived layer overrides just what
 * it needs. The input callbacks return S_OK_CONTINUE, and the callbacks for entering, updating,
 * drawing and leaving do nothing beyond agreeing to enter. Matrix, colour and visibility are
 * merely stored: Render() here applies none of them, so a derived Render() has to read them
 * itself. Scene is the interface to fill in, kv_IScene or one that extends it; Object is the base
 * class beside it.
 */
#pragma once

#include "base/maths/matrix3d.h"
#include "engine/scene.h"
#include "render/color_matrix.h"

// A layer that draws nothing and passes all input on. Others derive from it and say what they do.
template <class Scene, class Object = kv_IBase>
class kv_EmptySceneOf : public Object, public Scene {
 public:
  int OnKeyboardEventProc(kv_Keyboard&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_CONTINUE; }
  int OnMouseEventProc(kv_Mouse&, kv_Touch&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_CONTINUE; }
  platform::DisplayContainer* Container() override { return nullptr; }
  void Render(kv_IRenderer&, const kv_IRenderableArgs* = nullptr) override {}
  const kv_Matrix3D& LocalMatrix() const override { return m_localMatrix; }
  void setLocalMatrix(const kv_Matrix3D& matrix) override { m_localMatrix = matrix; }
  const kv_ColorMatrix& LocalColor() const override { return m_localColor; }
  void setLocalColor(const kv_ColorMatrix& color) override { m_localColor = color; }
  void RegistCaching() override {}
  int EPriority() const override { return kv_EScenePriority::NORMAL; }
  bool IsSkipNextRendering() const override { return false; }
  bool isVisible() const override { return m_visible; }
  void setVisible(bool visible) override { m_visible = visible; }
  // True agrees to the entering. A layer that may refuse overrides this.
  bool OnEntering() override { return true; }
  void OnBeforeRunning() override {}
  void Update(double) override {}
  void OnLeaving() override {}

 private:
  kv_Matrix3D m_localMatrix;
  kv_ColorMatrix m_localColor;
  bool m_visible = true;
};

using kv_EmptyScene = kv_EmptySceneOf<kv_IScene>;
