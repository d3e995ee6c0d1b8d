// Wine has no such program, which tells Windows how to drive a serial port.
int main(void) { return 0; }
