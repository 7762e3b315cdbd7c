// What the leak check of the sanitizer passes over, in every program and however it is started.

extern "C" const char* __lsan_default_options();
extern "C" const char* __lsan_default_suppressions();

// It guesses at the size of a plugin's thread-local data, the JPEG reader's for one, and crashes when they happen to lie
// at the beginning of a page.
const char* __lsan_default_options() {
  return "print_suppressions=0:intercept_tls_get_addr=0";
}

// Qt is built without exceptions: when one passes through it, what its functions held at that moment is lost.
const char* __lsan_default_suppressions() {
  return "leak:QMutableEventPoint::detach\n"
         "leak:QtSharedPointer::ExternalRefCountData::getAndRef\n"
         "leak:QArrayData::allocate\n";
}
