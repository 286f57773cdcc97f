// Graphics drivers leave some memory behind when they are unloaded. The leak check can tell it from ours only
// while the driver is still there to be named: so the tests unload nothing.

extern "C" {

int dlclose(void*) {
  return 0;
}

const char* __lsan_default_suppressions() {
  return "leak:_dri.so\nleak:libgallium\n";
}

}  // extern "C"
