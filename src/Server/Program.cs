Console.WriteLine("Velmora server");
