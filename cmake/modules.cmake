find_package(Threads REQUIRED)
if(BUILD_TESTING)
    include(GoogleTest)
    find_package(GTest REQUIRED)
endif()

# A room with windows begins with this: Qt, and its code generators for the targets that follow.
macro(ox_use_qt)
    find_package(Qt6 REQUIRED COMPONENTS Widgets PrintSupport Svg Qml Network DBus Designer UiPlugin
                 UiTools Test)
    set(CMAKE_AUTOMOC ON)
    set(CMAKE_AUTOUIC ON)
    set(CMAKE_AUTORCC ON)
endmacro()

# The sources of a folder: its .cpp files but for the tests that stand beside them.
function(ox_sources result folder)
    file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    list(FILTER sources EXCLUDE REGEX "_test\\.cpp$")
    if(NOT sources)
        message(FATAL_ERROR "${folder} has no sources")
    endif()
    set(${result} ${sources} PARENT_SCOPE)
endfunction()

# One test program for the *_test.cpp files of a folder.
function(ox_tests name folder)
    file(GLOB tests CONFIGURE_DEPENDS ${folder}/*_test.cpp)
    if(tests AND BUILD_TESTING)
        add_executable(${name} ${tests} ${CMAKE_SOURCE_DIR}/tests/support/main.cpp)
        target_link_libraries(${name} PRIVATE ${ARGN} GTest::gmock GTest::gtest
                              ${CUPS_LIBRARY})  # tests stand in for the print service
        gtest_discover_tests(${name} DISCOVERY_MODE PRE_TEST
                             WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
                             PROPERTIES TIMEOUT 300)
    endif()
endfunction()

# A shared library exports what the list says, keeps everything else to itself and calls its own
# functions, whatever other copies of them the process has loaded. Data of exported classes are those
# that the program sees, which may have copied them. The library finds its sisters in its own folder
# and stays loaded: threads may still hold what belongs to it.
function(ox_exports name exports)
    target_link_options(${name} PRIVATE -Wl,--version-script=${exports} -Wl,-Bsymbolic-functions
                                        -Wl,--no-undefined -Wl,-z,nodelete)
    set_target_properties(${name} PROPERTIES LINK_DEPENDS ${exports} INSTALL_RPATH "$ORIGIN"
                                             BUILD_WITH_INSTALL_RPATH ON)
    install(TARGETS ${name})
endfunction()

# Lets programs find a library, its header and the packages that they need with it by pkg-config.
function(ox_pkg_config name)
    string(JOIN " " OX_REQUIRES ${ARGN})
    set(prefix "@CMAKE_INSTALL_PREFIX@")  # may be another one when it is installed
    set(file ${CMAKE_BINARY_DIR}/${name}.pc)
    configure_file(${CMAKE_SOURCE_DIR}/cmake/library.pc.in ${file}.in @ONLY)
    install(CODE "configure_file([[${file}.in]] [[${file}]] @ONLY)")
    install(FILES ${file} DESTINATION ${CMAKE_INSTALL_LIBDIR}/pkgconfig)
    install(FILES ${CMAKE_SOURCE_DIR}/include/${name}.h TYPE INCLUDE)
endfunction()

# A library for other programs, out of the sources or objects that follow its name and with all calls
# of the runtime.
function(ox_shared_library name exports)
    add_library(${name} SHARED ${ARGN})
    target_link_libraries(${name} PRIVATE $<LINK_LIBRARY:WHOLE_ARCHIVE,oxruntime>)
    ox_exports(${name} ${exports})
    ox_pkg_config(${name})
endfunction()
