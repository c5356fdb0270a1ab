package org.fun;

/** The app's end of the bus, as far as a test needs one: it answers a few names, and calls back on a thread of its own. */
public final class FunctionFactory {
    static {
        System.load(System.getProperty("client.library"));
    }

    public static native String callNative(String name, String argument);

    public static native String callDelayNative(String name, String argument);

    public static boolean containsFunction(String name) {
        return !name.startsWith("no");
    }

    public static String callLocalString(String name, String argument) throws InterruptedException {
        switch (name) {
        case "echo":
            return argument;
        case "length":
            return String.valueOf(argument.codePointCount(0, argument.length()));
        case "nothing":
            return null;
        case "throws":
            throw new IllegalStateException(argument);
        case "call":
            return "<" + call(argument) + ">";
        case "callOnThread":
            String[] answer = new String[1];
            Thread thread = new Thread(() -> answer[0] = call(argument));
            thread.start();
            thread.join();
            return "<" + answer[0] + ">";
        default:
            return "java " + name;
        }
    }

    /** "name argument", or "delay name argument". */
    private static String call(String line) {
        String[] words = line.split(" ", 3);
        return words[0].equals("delay") ? callDelayNative(words[1], words[2]) : callNative(words[0], words[1]);
    }
}
