/*
 * Describes the action records once and derives four conversions from that: binary and XML, each
 * in and out. A fields overload hands the members of a record to a form, one after another; the
 * form reads or writes each by its type, and goes back to fields for records inside optionals and
 * vectors. The read and write templates start this with the right form. Before a read, choose must
 * have set the kind in a variant, for fields visits the alternative that it finds there.
 */
#include "model/action_forms.h"

#include <pugixml.hpp>
#include <utility>

#include "base/bytes.h"
#include "base/maths/numbers.h"
#include "files/xml_names.h"

namespace {

// The members of each record, in the order of the file and with their names in XML. A form is a class that takes them
// one by one; real numbers are 32 bits wide in binary files unless they are exact.

void fields(kv_Signal_PlaySound& sound, auto& form) { form("sound", sound.sound); }
void fields(kv_Signal_PlayVoice& voice, auto& form) { form("sound", voice.sound); }
void fields(kv_Signal_PlayEffect& effect, auto& form) {
  form("effect", effect.effect);
  form("depth", effect.depth);
  form("hue", effect.hue);
  form("mirroring", effect.mirroring);
}
void fields(kv_Signal_PlayShaking& shaking, auto& form) {
  form("shake_x", shaking.shaking_x);
  form("shake_y", shaking.shaking_y);
  form("shakePower", shaking.shakingPower);
  form("shakeCount", shaking.shakingCount);
}
void fields(kv_Signal_CameraWorking& camera, auto& form) {
  form("zoom", camera.zoom);
  form("seconds", camera.seconds);
}
// The strings are the attribute names of the XML form, so dampping or ld_offsetX must keep this
// spelling, or existing files lose the value. In binary only the order and the types count.
void fields(kv_Signal_Missile& missile, auto& form) {
  form("z_scaling", missile.m_fScalingZ);
  form("veloc", missile.m_fVeloc);
  form("force", missile.m_fForce);
  form("dampping", missile.m_fDampping);
  form("doing_effect", missile.m_doing_effect);
  form("shadow_effect", missile.m_shadow_effect);
  form("ending_effect", missile.m_ending_effect);
  form("doing_hue", missile.m_doing_hue);
  form("shadow_hue", missile.m_shadow_hue);
  form("end_hue", missile.m_ending_hue);
  form("guided_type", missile.m_bGuidedType);
  form("ld_offsetX", missile.m_ld_offsetX);
  form("source_offset", missile.m_vSourceOffset);
  form("target_offset", missile.m_vTargetOffset);
}
void fields(kv_Signal_DamageEvent& damage, auto& form) { form("missile", damage.m_pSignal); }

void fields(MoverSubTweenData& tween, auto& form) {
  form("tweentype", tween.eTweenType);
  // exact keeps 64 bits in binary, where plain doubles get 32; rate, below, is for fractions that
  // both forms store as ten-thousandths.
  form.exact("startvalue", tween.startValue);
  form.exact("endvalue", tween.endValue);
  form("transition", tween.transition);
  form.rate("timebeginrate", tween.timeBeginRate);
  form.rate("timeendrate", tween.timeEndRate);
  form.rate("pivot_u", tween.pivot_u);
  form.rate("pivot_v", tween.pivot_v);
}
void fields(MoverTrajectoryData& trajectory, auto& form) {
  form("angle", trajectory.angleRadian);
  form("gravity", trajectory.gravity);
  form("elastic", trajectory.elastic);
  form("friction", trajectory.friction);
}
void fields(MoverLinearData& linear, auto& form) { form("velocity", linear.velocity); }
// The common members come before those of the kind. The number of the kind is not among them: it
// has to be kept beside the record and given to choose before reading.
void fields(MoverDataBase& mover, auto& form) {
  form("aniblockindex", mover.m_aniBlockIndex);
  form("phystweener", mover.vecSubData);
  std::visit([&](auto& kind) { fields(kind, form); }, mover.kind);
}

void fields(kv_MassData& mass, auto& form) {
  form("islinked", mass.IsLinkedData);
  form("starttime", mass.StartTime);
  form("duration", mass.Duration);
  form("dist_rate", mass.DistanceRate);
  form("dist_abs", mass.DistanceAbs);
  form("len_velrate_xy", mass.LengthVelRate_XY);
  form("len_velabs_xy", mass.LengthVelAbs_XY);
  form("len_velz", mass.LengthVel_Z);
  form("len_accrate_xy", mass.LengthAccRate_XY);
  form("len_accabs_xy", mass.LengthAccAbs_XY);
  form("len_accz", mass.LengthAcc_Z);
}
void fields(kv_MassAnitimeContainer& mass, auto& form) { form("apdata", mass.records); }

void fields(kv_ModelTimeData& time, auto& form) {
  form("duration", time.duration);
  form("movespeed", time.moveSpeed);
}

// Writes the members of the signal and nothing to tell which signal it is. With the wrong
// alternative held, a binary read takes the bytes for other members.
void fields(kv_Signal::Body& body, auto& form) {
  std::visit([&](auto& signal) { fields(signal, form); }, body);
}

// The forms.

constexpr double RATE = 10000;

// Names are ignored here: the next bytes belong to whichever member fields hands over. A member
// added, dropped or moved there changes the file format.
struct BinaryIn {
  kv_ByteReader& in;
  void operator()(const char*, int& m) { m = in.i32(); }
  void operator()(const char*, std::uint32_t& m) { m = in.u32(); }
  void operator()(const char*, kv_Named auto& m) { m = in.i32(); }
  void operator()(const char*, bool& m) { m = in.flag(); }
  void operator()(const char*, double& m) { m = in.f32(); }
  void exact(const char*, double& m) { m = in.f64(); }
  void rate(const char*, double& m) { m = in.i32() / RATE; }
  void operator()(const char*, std::string& m) { m = in.text(); }
  void operator()(const char*, kv_Vector3D& m) { qd_Vector3DHelper::DeserializeBinary(m, in); }
  template <class T>
  void operator()(const char*, std::optional<T>& m) {
    // A flag tells whether the record follows. When it does not, m is left as it was, so reading
    // should start from an empty record.
    if (in.flag()) fields(m.emplace(), *this);
  }
  template <class T>
  void operator()(const char*, std::vector<T>& m) {
    // The count stands before the records. The 38 is a lower bound in bytes, so a record type made
    // shorter than that needs a smaller number here.
    m.resize(in.count(in.u32(), 38));  // no record is smaller
    for (T& record : m) fields(record, *this);
  }
};

struct BinaryOut {
  kv_ByteWriter& out;
  void operator()(const char*, int m) { out.i32(m); }
  void operator()(const char*, std::uint32_t m) { out.u32(m); }
  void operator()(const char*, const kv_Named auto& m) { out.i32(m); }
  void operator()(const char*, bool m) { out.flag(m); }
  // Narrowing to float loses digits: 0.1 reads back as about 0.1000000015. Members that cannot
  // bear this go through exact.
  void operator()(const char*, double m) { out.f32(float(m)); }
  void exact(const char*, double m) { out.f64(m); }
  // 0.25 is written as 2500; anything finer than a ten-thousandth is lost.
  void rate(const char*, double m) { out.i32(kv_ToInt(m * RATE)); }
  void operator()(const char*, const std::string& m) { out.text(m); }
  void operator()(const char*, const kv_Vector3D& m) { qd_Vector3DHelper::SerializeBinary(m, out); }
  template <class T>
  void operator()(const char*, std::optional<T>& m) {
    out.flag(m.has_value());
    if (m) fields(*m, *this);
  }
  template <class T>
  void operator()(const char*, std::vector<T>& m) {
    out.u32(std::uint32_t(m.size()));
    for (T& record : m) fields(record, *this);
  }
};

struct XmlIn {
  pugi::xml_node element;
  void operator()(const char* name, int& m) { m = kv_XmlInt(element, name); }
  void operator()(const char* name, std::uint32_t& m) { m = kv_ToUint(kv_XmlNumber(element, name)); }
  void operator()(const char* name, kv_Named auto& m) { m = m.names().value(element.attribute(name).value(), 0); }
  void operator()(const char* name, bool& m) { m = kv_XmlIsTrue(element, name); }
  void operator()(const char* name, double& m) { m = kv_XmlNumber(element, name); }
  void exact(const char* name, double& m) { m = kv_XmlNumber(element, name); }
  void rate(const char* name, double& m) { m = kv_XmlNumber(element, name) / RATE; }
  // A missing attribute gives back the present text, so m keeps what it had.
  void operator()(const char* name, std::string& m) { m = element.attribute(name).as_string(m.c_str()); }
  void operator()(const char* name, kv_Vector3D& m) {
    if (const auto attribute = element.attribute(name)) m = qd_Vector3DHelper::toValue(attribute.value());
  }
  template <class T>
  void operator()(const char* name, std::optional<T>& m) {
    if (XmlIn child{element.child(name)}; child.element) fields(m.emplace(), child);
  }
  template <class T>
  void operator()(const char* name, std::vector<T>& m) {
    // Records are repeated siblings of one name, without a list element around them. They are
    // added to those m already holds, whereas BinaryIn resizes m to the count.
    for (XmlIn child{element.child(name)}; child.element; child.element = child.element.next_sibling(name))
      fields(m.emplace_back(), child);
  }
};

struct XmlOut {
  pugi::xml_node element;
  void operator()(const char* name, const std::string& m) { element.append_attribute(name) = m.c_str(); }
  void operator()(const char* name, int m) { (*this)(name, std::to_string(m)); }
  void operator()(const char* name, std::uint32_t m) { (*this)(name, std::to_string(m)); }
  void operator()(const char* name, const kv_Named auto& m) { (*this)(name, std::string(m.names().name(m))); }
  // The explicit std::string matters: a bare char pointer converts to bool rather than to a
  // string, and this overload would call itself without end.
  void operator()(const char* name, bool m) { (*this)(name, std::string(m ? "true" : "false")); }
  void operator()(const char* name, double m) { (*this)(name, kv_NumberText(m)); }
  void exact(const char* name, double m) { (*this)(name, m); }
  void rate(const char* name, double m) { (*this)(name, m * RATE); }
  void operator()(const char* name, const kv_Vector3D& m) { (*this)(name, qd_Vector3DHelper::toString(m)); }
  template <class T>
  void operator()(const char* name, std::optional<T>& m) {
    // A missing element stands for an empty optional: XmlIn finds no child and leaves its optional
    // alone.
    if (!m) return;
    XmlOut child{element.append_child(name)};
    fields(*m, child);
  }
  template <class T>
  void operator()(const char* name, std::vector<T>& m) {
    for (T& record : m) {
      XmlOut child{element.append_child(name)};
      fields(record, child);
    }
  }
};

// The alternative with this number, counted from 1.
template <class... Kinds>
bool emplace(std::variant<Kinds...>& kinds, int number) {
  // The fold tries the kinds in order and stops at the first match: for number 2, at is 1 and
  // fails, then 2 and assigns an empty second kind. 0 or a number past the last kind returns false
  // and leaves kinds alone. The number is the place in the variant, so reordering its types
  // changes what existing files mean.
  int at = 0;
  return ((++at == number && (kinds = Kinds(), true)) || ...);
}

}  // namespace

namespace kv_ActionForms {

template <class Record>
void read(kv_ByteReader& in, Record& record) {
  BinaryIn form{in};
  fields(record, form);
}
template <class Record>
void write(kv_ByteWriter& out, const Record& record) {
  BinaryOut form{out};
  Record copy = record;  // forms take members that may change
  fields(copy, form);
}
template <class Record>
void read(const pugi::xml_node& element, Record& record) {
  XmlIn form{element};
  fields(record, form);
}
template <class Record>
void write(pugi::xml_node element, const Record& record) {
  XmlOut form{element};
  Record copy = record;
  fields(copy, form);
}

// The templates are defined here and only declared in the header, so a record used elsewhere needs
// a line below, or the program will not link. The last declaration has no semicolon because each
// use adds it.
#define KV_ACTION_RECORD(Record)                      \
  template void read(kv_ByteReader&, Record&);        \
  template void write(kv_ByteWriter&, const Record&); \
  template void read(const pugi::xml_node&, Record&); \
  template void write(pugi::xml_node, const Record&)
KV_ACTION_RECORD(kv_Signal::Body);
KV_ACTION_RECORD(MoverDataBase);
KV_ACTION_RECORD(kv_MassAnitimeContainer);
KV_ACTION_RECORD(kv_ModelTimeData);

bool choose(int type, kv_Signal::Body& body) { return emplace(body, type); }
bool choose(int physicsType, MoverDataBase& mover) { return emplace(mover.kind, physicsType); }

}  // namespace kv_ActionForms
