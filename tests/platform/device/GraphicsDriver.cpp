// Graphics drivers leave some memory behind when they are unloaded. The leak check can tell it from ours only
// while the driver is still there to be named: so the tests unload nothing.

extern "C" {

int dlclose(void*) {
  return 0;
}

const char* __lsan_default_suppressions() {
  return "leak:_dri.so\nleak:libgallium\n";
}

// Nor does it find the driver's thread-local memory: it would look at a wrong place, and stop there.
const char* __asan_default_options() {
  return "intercept_tls_get_addr=0";
}

}  // extern "C"
