/*
 * Holds the one set of phone services, made at the first use with the PC's classes and replaced
 * whole by setPhoneServices().
 */
#include "platform/system/phone_services.h"

namespace platform {
namespace {

PhoneServices& services() {
  static PhoneServices& present = *new PhoneServices;
  return present;
}

}  // namespace

const PhoneServices& phone() { return services(); }
void setPhoneServices(PhoneServices other) { services() = std::move(other); }

}  // namespace platform
