// Included before the source of the database driver. In Node.js 24.19 to 24.21, the cleanup hooks of this header make the
// server crash as soon as a statement is garbage-collected. The driver works without them, as it does in older versions.
#include <node.h>
#define AddEnvironmentCleanupHook(...)
#define RemoveEnvironmentCleanupHook(...)
#include <node_object_wrap.h>
#undef AddEnvironmentCleanupHook
#undef RemoveEnvironmentCleanupHook
