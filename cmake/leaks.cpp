// Options of the leak sanitizer. They are linked into a program, so they apply even if it is started without
// environment variables.

extern "C" const char* __lsan_default_options();
extern "C" const char* __lsan_default_suppressions();

// intercept_tls_get_addr=0 prevents a crash in programs that load plugins, such as the JPEG reader. Without it, the
// sanitizer guesses the size of a plugin's thread-local data, which goes wrong if the data happen to lie at the
// beginning of a page.
const char* __lsan_default_options() {
  return "print_suppressions=0:intercept_tls_get_addr=0";
}

// Leaks that are not reported. Qt is built without exceptions, so what its functions hold is lost when an exception
// passes through them.
const char* __lsan_default_suppressions() {
  return "leak:QMutableEventPoint::detach\n"
         "leak:QtSharedPointer::ExternalRefCountData::getAndRef\n"
         "leak:QArrayData::allocate\n";
}
