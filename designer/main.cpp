/*
 * Hands the command line to runDesigner, whose result becomes the exit status.
 */
#include "designer/window/start_up.h"

int main(int argc, char** argv) {
    return designer::runDesigner(argc, argv);
}
