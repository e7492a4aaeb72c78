// What every program that draws tells the leak detector: the software driver keeps some memory to itself, and its threads
// can't be asked for their own variables while they end.
extern "C" const char* __lsan_default_suppressions();
extern "C" const char* __lsan_default_suppressions() { return "leak:swrast_dri.so\n"; }
extern "C" const char* __lsan_default_options();
extern "C" const char* __lsan_default_options() { return "use_tls=0"; }
