// The compiler gives main a name with its arguments, but the page looks for the plain name.
int __main_argc_argv(int count, char** values);
int enter(int count, char** values) __asm__("main");
int enter(int count, char** values) { return __main_argc_argv(count, values); }
