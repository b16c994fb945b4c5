include(GoogleTest)
find_package(GTest REQUIRED)
find_package(Threads REQUIRED)

# The sources of a folder: its .cpp files but for the tests that stand beside them.
function(ox_sources result folder)
    file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    list(FILTER sources EXCLUDE REGEX "_test\\.cpp$")
    set(${result} ${sources} PARENT_SCOPE)
endfunction()

# One test program for the *_test.cpp files of a folder.
function(ox_tests name folder)
    file(GLOB tests CONFIGURE_DEPENDS ${folder}/*_test.cpp)
    if(tests)
        add_executable(${name} ${tests} ${CMAKE_SOURCE_DIR}/tests/support/main.cpp)
        target_link_libraries(${name} PRIVATE ${ARGN} GTest::gmock GTest::gtest)
        gtest_discover_tests(${name} DISCOVERY_MODE PRE_TEST
                             WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
                             PROPERTIES TIMEOUT 300)
    endif()
endfunction()
