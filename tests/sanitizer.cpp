// What every program that draws tells the leak detector: the software driver keeps some memory to itself.
extern "C" const char* __lsan_default_suppressions();
extern "C" const char* __lsan_default_suppressions() { return "leak:swrast_dri.so\n"; }
