# The browser's replacements for the desktop's installed packages: libraries compiled from the sources of the same
# Debian packages (tools/build-web), headers, and the browser's own OpenGL, sound, requests and sockets.
enable_language(C)
set(QM_WEB_SOURCES ${CMAKE_BINARY_DIR}/sources)
set(headers ${CMAKE_BINARY_DIR}/include)  # of single libraries, never the system's whole folder
file(MAKE_DIRECTORY ${headers}/stb)
foreach(name nlohmann glm)
  file(CREATE_LINK /usr/include/${name} ${headers}/${name} SYMBOLIC)
endforeach()
foreach(name stb_image.h stb_image_write.h stb_vorbis.h)
  file(CREATE_LINK /usr/include/stb/${name} ${headers}/stb/${name} SYMBOLIC)
endforeach()
set(CMAKE_CXX_FLAGS "${CMAKE_CXX_FLAGS} -isystem include")  # the same text in every checkout, see QM_HEADERS
include_directories(SYSTEM ${CMAKE_SOURCE_DIR}/web/include)

function(qm_web_library name folder)
  file(GLOB sources ${QM_WEB_SOURCES}/${folder}*)
  list(GET sources 0 folder)
  set(files)
  foreach(pattern ${ARGN})
    file(GLOB found ${folder}/${pattern})
    list(APPEND files ${found})
  endforeach()
  add_library(${name} STATIC ${files})
  target_compile_options(${name} PRIVATE -w)
  set(${name}_folder ${folder} PARENT_SCOPE)
endfunction()

# FreeType reads the game's own fonts, which are TrueType and drawn without hints.
qm_web_library(web_freetype freetype src/base/ftbase.c src/base/ftbitmap.c src/base/ftdebug.c src/base/ftglyph.c
  src/base/ftinit.c src/base/ftmm.c src/base/ftstroke.c src/base/ftsystem.c src/psnames/psnames.c src/sfnt/sfnt.c
  src/smooth/smooth.c src/truetype/truetype.c)
file(READ ${web_freetype_folder}/include/freetype/config/ftoption.h options)
foreach(name FT_CONFIG_OPTION_USE_LZW FT_CONFIG_OPTION_USE_ZLIB FT_CONFIG_OPTION_MAC_FONTS FT_CONFIG_OPTION_SVG
        TT_CONFIG_OPTION_EMBEDDED_BITMAPS TT_CONFIG_OPTION_COLOR_LAYERS TT_CONFIG_OPTION_BYTECODE_INTERPRETER
        TT_CONFIG_OPTION_BDF TT_SUPPORT_COLRV1)
  string(REGEX REPLACE "\n#define +${name}[^\n]*" "" options "${options}")
endforeach()
file(CONFIGURE OUTPUT include/web_ftoption.h CONTENT "${options}" @ONLY)
file(CONFIGURE OUTPUT include/web_ftmodule.h CONTENT
"FT_USE_MODULE(FT_Driver_ClassRec, tt_driver_class)
FT_USE_MODULE(FT_Module_Class, psnames_module_class)
FT_USE_MODULE(FT_Module_Class, sfnt_module_class)
FT_USE_MODULE(FT_Renderer_Class, ft_smooth_renderer_class)
" @ONLY)
target_include_directories(web_freetype SYSTEM PUBLIC ${headers} ${web_freetype_folder}/include)
target_compile_definitions(web_freetype PUBLIC "FT_CONFIG_OPTIONS_H=<web_ftoption.h>"
                           "FT_CONFIG_MODULES_H=<web_ftmodule.h>" PRIVATE FT2_BUILD_LIBRARY)

qm_web_library(web_harfbuzz harfbuzz src/harfbuzz.cc)
target_include_directories(web_harfbuzz SYSTEM PUBLIC ${web_harfbuzz_folder}/src)
target_compile_definitions(web_harfbuzz PRIVATE HB_MINI HB_NO_MT HB_NO_MMAP HB_NO_GETENV HB_NO_SETLOCALE HB_NO_MATH
  HB_NO_NAME HB_NO_META HB_NO_STYLE HB_NO_COLOR HB_NO_BITMAP HB_NO_CFF HB_NO_BUFFER_SERIALIZE HB_NO_BUFFER_VERIFY
  HB_NO_BUFFER_MESSAGE HB_DISABLE_DEPRECATED)
target_compile_options(web_harfbuzz PRIVATE -fno-exceptions -fno-rtti)

qm_web_library(web_fribidi fribidi lib/fribidi-bidi.c lib/fribidi-bidi-types.c lib/fribidi-brackets.c lib/fribidi-run.c)
file(CREATE_LINK /usr/include/fribidi ${headers}/fribidi SYMBOLIC)  # includes the headers that its own build generates
target_include_directories(web_fribidi SYSTEM PUBLIC ${headers}/fribidi)
target_compile_definitions(web_fribidi PRIVATE HAVE_STDLIB_H=1 HAVE_STRING_H=1 HAVE_STRINGIZE=1)

qm_web_library(web_webp libwebp sharpyuv/*.c src/dec/*.c src/enc/*.c src/dsp/*.c src/utils/*.c)
get_target_property(files web_webp SOURCES)
list(FILTER files EXCLUDE REGEX "_(sse2|sse41|neon|msa|mips32|mips_dsp_r2)\\.c$")  # for other processors
set_target_properties(web_webp PROPERTIES SOURCES "${files}")
target_include_directories(web_webp SYSTEM PRIVATE ${web_webp_folder} PUBLIC ${web_webp_folder}/src)

qm_web_library(web_polyclipping libpolyclipping cpp/clipper.cpp)
file(CREATE_LINK ${web_polyclipping_folder}/cpp ${headers}/polyclipping SYMBOLIC)

add_library(PkgConfig::SCENE INTERFACE IMPORTED)
target_link_libraries(PkgConfig::SCENE INTERFACE web_freetype web_harfbuzz web_fribidi web_webp)
add_library(polyclipping INTERFACE)
target_link_libraries(polyclipping INTERFACE web_polyclipping)
add_library(OpenAL::OpenAL INTERFACE IMPORTED)
foreach(name CURL::libcurl OpenSSL::SSL Threads::Threads PkgConfig::SERVER)  # the browser's own, or not needed there
  add_library(${name} INTERFACE IMPORTED)
endforeach()

# A program for the page, or for Node, which runs the tools.
set(CMAKE_EXECUTABLE_SUFFIX .js)
add_library(web_entry OBJECT web/entry.c)
set(QM_WEB_LIBRARY ${CMAKE_SOURCE_DIR}/web/library.js)
function(qm_web_program name)
  target_link_libraries(${name} PRIVATE web_entry)
  set(options -lopenal --js-library ${QM_WEB_LIBRARY} -sMIN_WEBGL_VERSION=2 -sMAX_WEBGL_VERSION=2 -sFORCE_FILESYSTEM=1
      -sALLOW_MEMORY_GROWTH=1 -sINITIAL_MEMORY=64MB -sTOTAL_STACK=4MB -sEXPORTED_FUNCTIONS=_main,_malloc,_free)
  if(name MATCHES "tools")
    list(APPEND options -sENVIRONMENT=node -sNODERAWFS=1 -sEXIT_RUNTIME=1 -sWASM_ASYNC_COMPILATION=0)
  else()
    list(APPEND options --emit-symbol-map -sENVIRONMENT=web -sEXPORTED_RUNTIME_METHODS=FS,addRunDependency,removeRunDependency,ccall)
  endif()
  target_link_options(${name} PRIVATE ${options})
  set_property(TARGET ${name} APPEND PROPERTY LINK_DEPENDS ${QM_WEB_LIBRARY})
endfunction()
