// The desktop's message bus keeps some memory until the program ends. Builds with a leak check ask here what
// to forgive.
extern "C" const char* __lsan_default_suppressions() {
  return "leak:libdbus\n";
}
