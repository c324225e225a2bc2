# Toolchain for the browser: the desktop's own compiler makes the code, and emscripten's libraries and linker turn it
# into a program for web pages. tools/build-web passes this file to CMake.
set(CMAKE_SYSTEM_NAME Generic)
set(CMAKE_SYSTEM_PROCESSOR wasm32)
set(QM_WEB ON)
set(CMAKE_TRY_COMPILE_TARGET_TYPE STATIC_LIBRARY)

find_program(CMAKE_C_COMPILER NAMES clang-16 clang REQUIRED)
find_program(CMAKE_CXX_COMPILER NAMES clang++-16 clang++ REQUIRED)
find_program(CMAKE_AR NAMES llvm-ar-14 llvm-ar REQUIRED)
find_program(CMAKE_RANLIB NAMES llvm-ranlib-14 llvm-ranlib REQUIRED)

# The options that em++ would pass to the compiler. Exceptions are never caught: a throw ends the page.
set(QM_WEB_SYSROOT /usr/share/emscripten/cache/sysroot)
set(flags "--target=wasm32-unknown-emscripten --sysroot=${QM_WEB_SYSROOT} -DEMSCRIPTEN -D__EMSCRIPTEN_major__=3 -D__EMSCRIPTEN_minor__=1 -D__EMSCRIPTEN_tiny__=6 -Dunix -D__unix -D__unix__ -Xclang -iwithsysroot/include/compat -fvisibility=default -fignore-exceptions -mllvm -combiner-global-alias-analysis=false -mllvm -enable-emscripten-sjlj -mllvm -disable-lsr")
set(CMAKE_C_FLAGS_INIT "${flags}")
set(CMAKE_CXX_FLAGS_INIT "${flags} -D_LIBCPP_ABI_VERSION=2 -fno-threadsafe-statics")

set(CMAKE_EXECUTABLE_SUFFIX .js)
set(CMAKE_CXX_LINK_EXECUTABLE
    "${CMAKE_COMMAND} -E env NODE_PATH=/usr/share/nodejs em++ -O2 <CMAKE_CXX_LINK_FLAGS> <LINK_FLAGS> <OBJECTS> -o <TARGET> <LINK_LIBRARIES>")
