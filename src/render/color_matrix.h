#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

#include "base/maths/matrix3d.h"

// The colour transform of everything that is drawn. Rows red, green, blue and alpha (numbers 0 to 15) are factors of
// the four input channels; the offsets (16 to 19) are added. Channels go from 0 to 1. Most only multiply each channel:
// such a tint keeps and combines four numbers, which is what makes drawing fast.
class kv_ColorMatrix {
 public:
  using Raw = std::array<double, 20>;
  static constexpr double LUMA_R = 0.299, LUMA_G = 0.587, LUMA_B = 0.114;
  static constexpr double CONV_VAL_HUE = 180;
  static const kv_ColorMatrix IDENTITY;

  kv_ColorMatrix() {}
  explicit kv_ColorMatrix(const Raw& raw);
  static kv_ColorMatrix tint(double red, double green, double blue, double alpha) {
    kv_ColorMatrix m;
    m.m_redGreen = kv_Pair{red, green}, m.m_blueAlpha = kv_Pair{blue, alpha};
    return m;
  }
  static kv_ColorMatrix ofHue(double value) {  // as setHue(), but 0 stays a tint
    kv_ColorMatrix m;
    if (value != 0) m.setHue(value);
    return m;
  }
  kv_ColorMatrix(const kv_ColorMatrix& other) { *this = other; }
  kv_ColorMatrix& operator=(const kv_ColorMatrix& other) {
    m_redGreen = other.m_redGreen, m_blueAlpha = other.m_blueAlpha;
    m_isTint = other.m_isTint;
    if (!m_isTint) m_rest = other.m_rest;
    return *this;
  }

  Raw raw() const;
  double operator[](int i) const { return raw()[std::size_t(i)]; }
  // Number by number: not-a-number is equal to nothing.
  bool operator==(const kv_ColorMatrix& other) const;
  bool equalWithoutAlpha(const kv_ColorMatrix& other) const;  // leaves number 15 out

  bool isTint() const { return m_isTint; }
  kv_Pair redGreen() const { return m_redGreen; }  // the factors that a tint consists of
  kv_Pair blueAlpha() const { return m_blueAlpha; }

  double MR() const { return m_redGreen[0]; }
  double MG() const { return m_redGreen[1]; }
  double MB() const { return m_blueAlpha[0]; }
  double MA() const { return m_blueAlpha[1]; }
  double getAlpha() const { return m_blueAlpha[1]; }
  double OR() const { return (*this)[16]; }
  double OG() const { return (*this)[17]; }
  double OB() const { return (*this)[18]; }
  double OA() const { return (*this)[19]; }
  void setMR(double value) { m_redGreen = kv_Pair{value, m_redGreen[1]}; }
  void setMG(double value) { m_redGreen = kv_Pair{m_redGreen[0], value}; }
  void setMB(double value) { m_blueAlpha = kv_Pair{value, m_blueAlpha[1]}; }
  void setMA(double value) { m_blueAlpha = kv_Pair{m_blueAlpha[0], value}; }
  void setOR(double value) { set(16, value); }
  void setOG(double value) { set(17, value); }
  void setOB(double value) { set(18, value); }
  void setOA(double value) { set(19, value); }
  void set(int i, double value);

  // This one first, then the other. The offsets are only added, not sent through the other's factors; screens count
  // on that, and on Invert() only negating them.
  void concat(const kv_ColorMatrix& m) { combine(*this, m); }
  // Becomes the one and then the other, in the same sense.
  void combine(const kv_ColorMatrix& first, const kv_ColorMatrix& then) {
    if (!(first.m_isTint & then.m_isTint)) return combineAny(first, then);
    m_redGreen = first.m_redGreen * then.m_redGreen;
    m_blueAlpha = first.m_blueAlpha * then.m_blueAlpha;
    m_isTint = true;
  }
  void Identity() { *this = kv_ColorMatrix(); }
  // Gives the determinant; at 0 nothing changes.
  double Invert();
  double determinant() const;
  void mergeFrom(const kv_ColorMatrix& end, double value) { *this = merge(*this, end, value); }
  static kv_ColorMatrix merge(const kv_ColorMatrix& begin, const kv_ColorMatrix& end, double value);

  // Each preset replaces the whole matrix, or is applied after what it holds. Offsets here go from 0 to 255.
  void SetFromColorTransform(double mr, double mg, double mb, double ma, double or_, double og, double ob, double oa);
  void setAdvanceColor(double rM, double gM, double bM, double aM, int rO, int gO, int bO, int aO);
  void setAlpha(double alpha) { *this = tint(1, 1, 1, alpha); }
  void setGrayScale(double gray);
  void setHue(double value);  // 1 is half a turn
  void setSaturation(double value);
  void setContrast(double value);
  void setBrightness(double value);
  void concatAdvanceColor(double rM, double gM, double bM, double aM, int rO, int gO, int bO, int aO);
  void concatAlpha(double alpha) { concat(tint(1, 1, 1, alpha)); }
  void concatToColor(std::uint32_t argb);
  void concatToARGBColor(double a, double r, double g, double b) { concat(tint(r, g, b, a)); }
  void concatGrayScale(double gray);
  void concatHue(double value);
  void concatSaturation(double value);
  void concatContrast(double value);
  void concatBrightness(double value);
  void concatSepia(double value = 1, double alpha = 1);
  void concatWhiteToAlpha();
  void concatPolaroid();
  void InvertColor();

  // The 20 numbers joined by ",", each cut to 8 decimal places.
  std::string toString() const;
  // An empty text changes nothing; a part that is missing or no number reads as not-a-number, a blank one as 0.
  void copyFromString(std::string_view text);

  enum Precision { Floats = 2, Doubles = 3 };
  void SerializeBinarys(kv_ByteWriter& out, Precision precision = Doubles) const;
  bool DeserializeBinarys(kv_ByteReader& in, Precision precision = Doubles);

 private:
  void combineAny(const kv_ColorMatrix& first, const kv_ColorMatrix& then);  // either may be this one
  void combineWithTint(const kv_ColorMatrix& first, const kv_ColorMatrix& then);

  kv_Pair m_redGreen{1, 1}, m_blueAlpha{1, 1};  // numbers 0, 5, 10 and 15
  bool m_isTint = true;
  std::array<double, 16> m_rest;  // the others, in order; set only when this is no tint
};

inline const kv_ColorMatrix kv_ColorMatrix::IDENTITY;
