/*
 * Runs page scripts in a Duktape heap of their own, within limits of time and memory. The
 * constructor makes the heap and then the few objects that scripts may use; run() restarts the
 * clock, evaluates a program and returns where it wanted to go, leaving the navigation to the
 * caller. The engine gets the PageScript as the user data of its heap, and ScriptHost finds its
 * byte count, fields and location through that. The clock is shared by all PageScripts, since the
 * engine's question about it carries no argument.
 */
#include "platform/web/page_script.h"

#include <duktape.h>
#include <malloc.h>

#include <cstdlib>
#include <utility>

#include "platform/display/edit_field.h"
#include "platform/trace.h"
#include "platform/web/time_limit.h"

namespace platform::web {

namespace {

constexpr double LONGEST_RUN = 0.25;  // seconds
constexpr std::size_t MOST_BYTES = 8 << 20;

// Evaluates to a function that makeWorld() calls. The three native functions stay in its closures
// and get no global names. Assigning `location` or `location.href` ends in go() either way, and
// String() converts first, because the native side accepts only strings.
constexpr char WORLD[] = R"((function (global, names, go, read, write) {
  var location = {get href() { return 'about:blank'; }, set href(to) { go(String(to)); }};
  var inputs = names.map(function (name, index) {
    return {get value() { return read(index); }, set value(text) { write(index, String(text)); }};
  });
  Object.defineProperty(global, 'location', {get: function () { return location; },
                                             set: function (to) { location.href = to; }});
  global.window = global;
  global.document = {getElementsByName: function (name) {
    return inputs.filter(function (input, index) { return names[index] === name; });
  }};
  delete global.Duktape;
  delete global.CBOR;
  delete global.performance;
}))";

TimeLimit& runLimit() {
  static TimeLimit limit;
  return limit;
}

}  // namespace

extern "C" int isPageScriptOverdue() { return runLimit().isOver(); }

// What the engine calls. Its errors jump over these functions: nothing with a destructor may live across a duk_ call.
struct ScriptHost {
  static void* resize(void* owner, void* block, duk_size_t size) {
    std::size_t& bytes = static_cast<PageScript*>(owner)->m_bytes;
    // Counts what the allocator really gave, so that the same amount is taken off later. A null
    // block counts as 0.
    const std::size_t others = bytes - malloc_usable_size(block);
    if (size == 0) return bytes = others, std::free(block), nullptr;
    // The first test keeps the sum in the second from overflowing. After a refusal the old block
    // is still valid and still counted.
    if (size > MOST_BYTES || others + size > MOST_BYTES) return nullptr;
    void* const resized = std::realloc(block, size);
    if (resized) bytes = others + malloc_usable_size(resized);
    return resized;
  }
  static void* allocate(void* owner, duk_size_t size) { return resize(owner, nullptr, size); }
  static void release(void* owner, void* block) { resize(owner, block, 0); }

  static PageScript& of(duk_context* engine) {
    duk_memory_functions functions;
    duk_get_memory_functions(engine, &functions);
    return *static_cast<PageScript*>(functions.udata);
  }
  static EditField* field(duk_context* engine) {
    const duk_uint_t index = duk_require_uint(engine, 0);
    // The error leaves this function by a jump, so the index below is in range.
    if (index >= of(engine).m_inputs.size()) (void)duk_range_error(engine, "no such input");
    return of(engine).m_inputs[index].field.get();
  }

  static duk_ret_t go(duk_context* engine) {
    const char* const to = duk_require_string(engine, 0);
    // Copied, because the engine owns the string. A later assignment replaces an earlier one.
    of(engine).m_location = to;
    return 0;
  }
  static duk_ret_t read(duk_context* engine) {
    duk_push_string(engine, field(engine)->text().c_str());
    return 1;
  }
  static duk_ret_t write(duk_context* engine) {
    const char* const text = duk_require_string(engine, 1);
    EditField* const written = field(engine);
    written->setText(text);
    return 0;
  }

  static duk_ret_t makeWorld(duk_context* engine, void*) {
    duk_eval_string(engine, WORLD);
    duk_push_global_object(engine);
    duk_push_array(engine);
    duk_uarridx_t index = 0;
    for (const PageScript::Input& input : of(engine).m_inputs) {
      duk_push_string(engine, input.name.c_str());
      // The name is on top and the array below it, hence -2; the call also takes the name off the
      // stack.
      duk_put_prop_index(engine, -2, index++);
    }
    duk_push_c_function(engine, go, 1);
    duk_push_c_function(engine, read, 1);
    duk_push_c_function(engine, write, 2);
    // The five arguments are the global object, the names, go, read and write, and the function
    // from WORLD lies under them.
    duk_call(engine, 5);
    return 0;
  }
};

PageScript::PageScript(std::vector<Input> inputs) : m_inputs(std::move(inputs)) {
  // The engine may ask for the time as soon as it exists, and a limit made without seconds is over
  // almost at once.
  runLimit() = TimeLimit(LONGEST_RUN);
  m_engine = duk_create_heap(ScriptHost::allocate, ScriptHost::resize, ScriptHost::release, this, nullptr);
  if (!m_engine) throw std::bad_alloc();
  // A protected call, so that an error in there comes back here instead of reaching the engine's
  // fatal handler.
  duk_safe_call(m_engine, ScriptHost::makeWorld, nullptr, 0, 0);
}

PageScript::~PageScript() { duk_destroy_heap(m_engine); }

PageScript::Outcome PageScript::run(const std::string& program) {
  runLimit() = TimeLimit(LONGEST_RUN);
  const bool failed = duk_peval_lstring(m_engine, program.data(), program.size()) != 0;
  // Not what it has thrown, which may hold what the player has typed.
  if (failed) trace(runLimit().isOver() ? "A script of a page ran too long" : "A script of a page failed");
  // Only the boolean false refuses. A handler that gives undefined, 0 or an empty string falls
  // back to true.
  const bool isRefusal = !failed && !duk_get_boolean_default(m_engine, -1, true);
  // A failure leaves its error where a success leaves its result, so there is one value to drop in
  // both cases.
  duk_pop(m_engine);
  // Emptied for the next run. A script that assigns a location and then throws still has it
  // returned.
  return {std::exchange(m_location, {}), isRefusal};
}

}  // namespace platform::web
