#pragma GCC visibility push(hidden)  // else the library would call its own functions through these
#include <curl/curl.h>
#pragma GCC visibility pop
#include <dlfcn.h>

#include <cstdarg>
#include <stdexcept>
#include <string>

// The functions of libcurl that the client calls. Each goes on to the library, which is opened by the first call: with
// its 24 libraries for security it would be a tenth of every start, and nothing is fetched before the first logo shows.

namespace {

template <class Function>
Function* find(const char* name) {
  static void* const library = dlopen("libcurl.so.4", RTLD_LAZY);
  void* const found = library ? dlsym(library, name) : nullptr;
  if (!found) throw std::runtime_error("libcurl.so.4 is missing, or too old for " + std::string(name));
  return reinterpret_cast<Function*>(found);
}

}  // namespace

#define LATE(result, name, parameters, arguments)          \
  extern "C" result name parameters {                      \
    static auto* const late = find<decltype(name)>(#name); \
    return late arguments;                                 \
  }

// Numbers and pointers travel alike.
#pragma GCC diagnostic ignored "-Wvarargs"  // of an enumeration before the dots, as the library declares it
#define LATE_OPTION(result, name, Handle, Option)             \
  extern "C" result name(Handle handle, Option option, ...) { \
    static auto* const late = find<decltype(name)>(#name);    \
    std::va_list values;                                      \
    va_start(values, option);                                 \
    void* const value = va_arg(values, void*);                \
    va_end(values);                                           \
    return late(handle, option, value);                       \
  }
static_assert(sizeof(long) == sizeof(void*) && sizeof(curl_off_t) == sizeof(void*));

#undef curl_easy_setopt
#undef curl_easy_getinfo
#undef curl_multi_setopt

LATE_OPTION(CURLcode, curl_easy_setopt, CURL*, CURLoption)
LATE_OPTION(CURLcode, curl_easy_getinfo, CURL*, CURLINFO)
LATE_OPTION(CURLMcode, curl_multi_setopt, CURLM*, CURLMoption)

LATE(CURLcode, curl_global_init, (long flags), (flags))
LATE(void, curl_free, (void* text), (text))
LATE(curl_slist*, curl_slist_append, (curl_slist * list, const char* text), (list, text))
LATE(void, curl_slist_free_all, (curl_slist * list), (list))

LATE(CURL*, curl_easy_init, (), ())
LATE(void, curl_easy_cleanup, (CURL * easy), (easy))
LATE(CURLcode, curl_easy_perform, (CURL * easy), (easy))
LATE(CURLcode, curl_easy_send, (CURL * easy, const void* bytes, size_t size, size_t* sent), (easy, bytes, size, sent))
LATE(CURLcode, curl_easy_recv, (CURL * easy, void* bytes, size_t size, size_t* got), (easy, bytes, size, got))
LATE(const char*, curl_easy_strerror, (CURLcode error), (error))
LATE(char*, curl_easy_escape, (CURL * easy, const char* text, int size), (easy, text, size))

LATE(CURLM*, curl_multi_init, (), ())
LATE(CURLMcode, curl_multi_add_handle, (CURLM * multi, CURL* easy), (multi, easy))
LATE(CURLMcode, curl_multi_remove_handle, (CURLM * multi, CURL* easy), (multi, easy))
LATE(CURLMcode, curl_multi_perform, (CURLM * multi, int* running), (multi, running))
LATE(CURLMcode, curl_multi_poll, (CURLM * multi, curl_waitfd* more, unsigned count, int ms, int* ready),
     (multi, more, count, ms, ready))
LATE(CURLMcode, curl_multi_wakeup, (CURLM * multi), (multi))
LATE(CURLMsg*, curl_multi_info_read, (CURLM * multi, int* left), (multi, left))

LATE(CURLU*, curl_url, (), ())
LATE(void, curl_url_cleanup, (CURLU * url), (url))
LATE(CURLUcode, curl_url_get, (CURLU * url, CURLUPart part, char** text, unsigned flags), (url, part, text, flags))
LATE(CURLUcode, curl_url_set, (CURLU * url, CURLUPart part, const char* text, unsigned flags), (url, part, text, flags))
