/*
 * Leaves the small forms of letters to GLib's Unicode tables.
 */
#include "platform/letters.h"

#include <glib.h>

char32_t platform::toLower(char32_t letter) { return g_unichar_tolower(letter); }
