// Stands in for a renderer that never gives a picture.
#include <unistd.h>

int main() { pause(); }
