# Helpers that turn a folder under src/ into a static library, its tests into one program, and link them as declared.

if(QM_WEB)
  include(cmake/web.cmake)
else()
  find_package(CURL REQUIRED)
  find_package(OpenAL REQUIRED)
  find_package(OpenSSL REQUIRED)
  find_package(Threads REQUIRED)
  find_package(Boost REQUIRED)  # headers only
  find_package(GTest REQUIRED)
  find_package(benchmark REQUIRED)
  find_package(PkgConfig REQUIRED)
  pkg_check_modules(SCENE REQUIRED IMPORTED_TARGET sdl2 glesv2 egl freetype2 harfbuzz libwebp)
  pkg_check_modules(SERVER REQUIRED IMPORTED_TARGET sqlite3 libsodium)
  find_library(POLYCLIPPING polyclipping REQUIRED)
  add_library(polyclipping INTERFACE)
  target_link_libraries(polyclipping INTERFACE ${POLYCLIPPING})
endif()

function(qm_target_name out folder)
  string(REPLACE "/" "_" name "qm_${folder}")
  set(${out} ${name} PARENT_SCOPE)
endfunction()

# All targets share one precompiled header. clang's is made by a command of our own: its path is the same in every
# checkout, and beside it lies what it was made of, so that the compiler cache of one serves all others.
if(QM_PCH AND CMAKE_CXX_COMPILER_ID STREQUAL "Clang")
  set(QM_HEADERS ${CMAKE_BINARY_DIR}/precompiled.pch)
  string(TOUPPER "${CMAKE_BUILD_TYPE}" build_type)
  separate_arguments(pch_flags UNIX_COMMAND "${CMAKE_CXX_FLAGS} ${CMAKE_CXX_FLAGS_${build_type}}")
  list(APPEND pch_flags -std=c++20 -D_REENTRANT -fpch-instantiate-templates -Xclang -fno-pch-timestamp)
  if(QM_SANITIZE)
    list(APPEND pch_flags -fsanitize=address,undefined -fno-omit-frame-pointer)
  endif()
  add_custom_command(
    OUTPUT ${QM_HEADERS}
    COMMAND ${CMAKE_CXX_COMPILER} ${pch_flags} -x c++-header ${CMAKE_SOURCE_DIR}/src/base/precompiled.h -o precompiled.pch
    COMMAND sh -c "'${CMAKE_CXX_COMPILER}' ${CMAKE_CXX_FLAGS} $0 -P -E -x c++-header '${CMAKE_SOURCE_DIR}/src/base/precompiled.h' | sha256sum > precompiled.pch.sum"
            "-std=c++20"
    DEPENDS ${CMAKE_SOURCE_DIR}/src/base/precompiled.h
    WORKING_DIRECTORY ${CMAKE_BINARY_DIR}
    COMMENT "Precompiling headers" VERBATIM)
  add_custom_target(qm_headers DEPENDS ${QM_HEADERS})
endif()

function(qm_precompile target)
  if(QM_HEADERS)
    add_dependencies(${target} qm_headers)
    target_compile_options(${target} PRIVATE "SHELL:-include-pch precompiled.pch")
    get_target_property(sources ${target} SOURCES)
    set_property(SOURCE ${sources} APPEND PROPERTY OBJECT_DEPENDS ${QM_HEADERS})
  elseif(QM_PCH AND target STREQUAL qm_base)
    target_precompile_headers(qm_base PRIVATE ${CMAKE_SOURCE_DIR}/src/base/precompiled.h)
  elseif(QM_PCH)
    target_precompile_headers(${target} REUSE_FROM qm_base)
  endif()
endfunction()

# Compiling a few files of a folder as one takes less than half the time, since what they include is read once. Their
# hidden names must differ then; files that share some stay alone. The bundles are the same text in every checkout, so
# that the compiler cache of one serves all others.
set(QM_BUNDLE 8)
set(QM_ALONE
    src/base/platform.cpp  # it has a definition of its own
    src/ui/detail/card_look_picker.cpp
    src/ui/extras/match_intro.cpp
    src/ui/menu/menu_layouts.cpp
    src/app/stage_page.cpp
    src/app/stage_space.cpp
    src/app/stage_widgets.cpp
    src/cardkit/face_cache.cpp
    src/cardkit/facets.cpp
    src/cardkit/keyword_layer.cpp
    src/core/catalogue/characters.cpp
    src/core/player/card_news.cpp
    src/core/player/deck_store.cpp
    src/core/player/economy.cpp
    src/core/player/progression_data.cpp
    src/core/presentation/presentation_layout.cpp
    src/core/presentation/presentation_tokens.cpp
    src/core/texts/text_colors.cpp
    src/scene/mesh.cpp
    src/tools/sim_command.cpp
    src/tools/text_commands.cpp
    src/ui/board/fan_layout.cpp
    src/ui/cards/card_skins.cpp
    src/ui/cards/card_thumb.cpp
    src/ui/decks/deck_tray.cpp
    src/ui/choices/board_modal.cpp
    src/ui/detail/card_detail.cpp
    src/ui/detail/collection_views.cpp
    src/ui/detail/deck_pages.cpp
    src/ui/menu/hex_stone.cpp
    src/ui/menu/menu_deck_view.cpp
    src/ui/menu/menu_showcase.cpp
    src/ui/menu/menu_table.cpp
    src/ui/menu/menu_tavern.cpp
    src/ui/choices/mode_tile.cpp
    src/ui/packs/pack_opening.cpp
    src/ui/packs/pulled_card.cpp
    src/ui/packs/rewards_panel.cpp
    src/ui/progress/profile_stage.cpp)
function(qm_bundle variable name)
  if(NOT QM_BUNDLES)
    return()
  endif()
  set(result)
  set(text)
  set(count 0)
  set(number 0)
  foreach(file ${${variable}})
    file(RELATIVE_PATH path ${CMAKE_SOURCE_DIR} ${file})
    if(path IN_LIST QM_ALONE)
      list(APPEND result ${file})
      continue()
    endif()
    string(APPEND text "#include \"${path}\"\n")
    math(EXPR count "${count} + 1")
    if(count EQUAL QM_BUNDLE)
      file(CONFIGURE OUTPUT bundles/${name}_${number}.cpp CONTENT "${text}" @ONLY)
      list(APPEND result ${CMAKE_BINARY_DIR}/bundles/${name}_${number}.cpp)
      math(EXPR number "${number} + 1")
      set(text)
      set(count 0)
    endif()
  endforeach()
  if(text)
    file(CONFIGURE OUTPUT bundles/${name}_${number}.cpp CONTENT "${text}" @ONLY)
    list(APPEND result ${CMAKE_BINARY_DIR}/bundles/${name}_${number}.cpp)
  endif()
  set(${variable} ${result} PARENT_SCOPE)
endfunction()

# In the browser NAME_web.cpp stands in for NAME.cpp. What needs a server's libraries is left out.
function(qm_for_platform variable)
  set(chosen ${${variable}})
  if(NOT QM_WEB)
    list(FILTER chosen EXCLUDE REGEX "_web\\.cpp$")
  else()
    list(FILTER chosen EXCLUDE REGEX "/base/door\\.cpp$")
    foreach(file ${${variable}})
      string(REGEX REPLACE "_web\\.cpp$" ".cpp" replaced ${file})
      if(NOT replaced STREQUAL file)
        list(REMOVE_ITEM chosen ${replaced})
      endif()
    endforeach()
  endif()
  set(${variable} ${chosen} PARENT_SCOPE)
endfunction()

# qm_room(FOLDER USES other folders LIBS outside libraries TESTED_WITH folders): a static library of src/FOLDER/*.cpp, a
# test program of tests/FOLDER/*.cpp and a benchmark program of tests/FOLDER/bench/*.cpp. A folder without sources is
# passed over.
function(qm_room folder)
  cmake_parse_arguments(ROOM "" "" "USES;LIBS;TESTED_WITH" ${ARGN})
  qm_target_name(target ${folder})
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${folder}/*.cpp)
  qm_for_platform(sources)
  if(sources)
    qm_bundle(sources ${target})
    add_library(${target} STATIC ${sources})
    set(scope PUBLIC)
    qm_precompile(${target})
  else()
    add_library(${target} INTERFACE)
    set(scope INTERFACE)
  endif()
  target_include_directories(${target} ${scope} ${CMAKE_SOURCE_DIR}/src)
  foreach(used ${ROOM_USES})
    qm_target_name(used_target ${used})
    target_link_libraries(${target} ${scope} ${used_target})
  endforeach()
  target_link_libraries(${target} ${scope} ${ROOM_LIBS})

  if(QM_WEB)
    return()
  endif()

  set(helpers)
  foreach(helper ${ROOM_TESTED_WITH})
    qm_target_name(helper_target ${helper})
    list(APPEND helpers ${helper_target})
  endforeach()
  file(GLOB tests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${folder}/*.cpp)
  if(tests)
    qm_bundle(tests ${target}_test)
    add_executable(${target}_test ${tests})
    qm_precompile(${target}_test)
    target_include_directories(${target}_test PRIVATE ${CMAKE_SOURCE_DIR}/tests)
    target_link_libraries(${target}_test PRIVATE ${target} ${helpers} GTest::gtest_main)
    add_test(NAME ${folder} COMMAND ${target}_test WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
    # A chosen seed: see Rng::random. What the checks for undefined behaviour find makes a test fail.
    set_tests_properties(${folder} PROPERTIES ENVIRONMENT "QUILLMARK_SEED=1;UBSAN_OPTIONS=halt_on_error=1")
  endif()
  file(GLOB benchmarks CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${folder}/bench/*.cpp)
  if(benchmarks)
    add_executable(${target}_bench ${benchmarks})
    qm_precompile(${target}_bench)
    target_include_directories(${target}_bench PRIVATE ${CMAKE_SOURCE_DIR}/tests)
    target_link_libraries(${target}_bench PRIVATE ${target} ${helpers} benchmark::benchmark_main)
  endif()
endfunction()

# qm_program(NAME FOLDER USES other folders): a program of FOLDER/*.cpp.
function(qm_program name folder)
  cmake_parse_arguments(PROGRAM "" "" "USES" ${ARGN})
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*.cpp)
  if(NOT sources)
    return()
  endif()
  qm_for_platform(sources)
  qm_bundle(sources ${name})
  add_executable(${name} ${sources})
  qm_precompile(${name})
  if(QM_WEB)
    qm_web_program(${name})
  endif()
  foreach(used ${PROGRAM_USES})
    qm_target_name(used_target ${used})
    target_link_libraries(${name} PRIVATE ${used_target})
  endforeach()
endfunction()
