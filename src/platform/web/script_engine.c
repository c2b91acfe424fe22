// Duktape, from the source that its package brings: the package's library cannot end a script that runs for ever.

#define DUK_COMPILING_DUKTAPE
#include <duk_config.h>

int isPageScriptOverdue(void);  // page_script.cpp

#define DUK_USE_INTERRUPT_COUNTER
#define DUK_USE_EXEC_TIMEOUT_CHECK(heap) isPageScriptOverdue()
#define DUK_USE_NATIVE_STACK_CHECK() isPageScriptOverdue()  // the only question that it asks inside a pattern

#include <duktape.c>
