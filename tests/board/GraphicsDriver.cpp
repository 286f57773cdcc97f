// What leak checks need to know of graphics drivers.
#include "../platform/device/GraphicsDriver.cpp"
